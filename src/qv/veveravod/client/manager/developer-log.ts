import 'css/shell/screens.css';
import { native } from 'platform/native';
import { Deployment } from 'qv/api/deployment';
import { DevicePlatform } from 'qv/environment/device-platform';
import { DevAppender } from 'qv/logging/dev-appender';
import { Alert } from 'qv/ui/alert';

const COVER_NOTE = 'The Orlani Log is attached.';

function toBase64(text: string): string {
  return btoa(Array.from(new TextEncoder().encode(text), (byte) => String.fromCharCode(byte)).join(''));
}

/** Shows the developer log across the whole screen. */
export function viewLog(): void {
  Alert.show({ message: DevAppender.getInstance().toJSON(), classes: 'developer-log' });
}

/** Drafts an e-mail with the developer log to the product's support. Only Android's composer takes attachments. */
export function emailLog(): void {
  const log = DevAppender.getInstance().toJSON();
  const content =
    native.device?.platform === DevicePlatform.ANDROID
      ? { body: COVER_NOTE, attachments: [`base64:log.json//${toBase64(log)}`] }
      : { body: `${COVER_NOTE}\n\n${log}`, attachments: [] };
  native.email?.open({
    subject: 'Orlani Developer Log',
    to: [Deployment.supportAddress],
    cc: [],
    bcc: [],
    isHtml: false,
    ...content,
  });
}
