import 'css/shell/screen-notice.css';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import noticeTemplate from 'templates/qv/veveravod/client/screen-notice.html';

/** What a screen shows in place of a list that has no rows. It takes no taps. */
export function createNotice(icon: string, heading: string, line?: string): JQuery {
  return parseMarkup(noticeTemplate({ icon, heading, line }));
}
