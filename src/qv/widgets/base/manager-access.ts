import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import type { AppServiceResource } from 'qv/client/appService/app-service-resource';
import { Environment } from 'qv/environment/environment';
import type { ViewController } from 'qv/ui/view-controller';
import { isSafeLink } from 'qv/utils/safe-link';
import { ManagerViewController } from 'qv/veveravod/client/manager/manager-view-controller';

type Link = AppServiceResource | null | undefined;

/** Whether the link that opened a document also says where to go back to. */
export function leadsBack(link: Link): boolean {
  return Boolean(link?.linkedDocument || link?.callback);
}

/** Returns to the document or the app from which the link came. */
export function goBack(link: Link): void {
  if (link?.linkedDocument) BackButtonController2.sharedInstence().popToDocument();
  else if (Environment.isChrome()) window.close();
  else if (link?.callback && isSafeLink(link.callback)) window.open(link.callback, '_system', 'noopener');
}

/** The icon class of the title button. */
export function titleIcon(link: Link): string {
  if (leadsBack(link)) return 'back-icon';
  if (!Environment.managerEnabled()) return '';
  return Environment.bannerVisible() ? 'menu-icon' : 'orlani-thin-icon';
}

/** Slides the manager over a phone's document, until it is closed, Back is pressed or a document opens. */
export function presentManager(presenter: ViewController): void {
  if (presenter.presentedViewController) return;
  const manager = ManagerViewController.getInstance();
  manager.isPresented = true;
  presenter.presentViewController(manager);
}
