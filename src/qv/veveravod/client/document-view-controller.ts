import 'css/shell/screens.css';
// The worked example of a dashboard's configuration. The screen takes nothing from it; the build checks that it parses.
import 'qv/veveravod/client/data/configuration.json';
import type { ReportId } from 'platform/engine-protocol/actions';
import type { NodeRecord } from 'platform/engine-protocol/data';
import type { DocumentRecord } from 'platform/engine-protocol/document';
import { getLogger } from 'platform/logging';
import { isOnline } from 'qv/api/network-state';
import type { AppServiceResource } from 'qv/client/appService/app-service-resource';
import type { StoredPreferences } from 'qv/data/bookmarks/widget-preferences';
import { OrlaniData } from 'qv/data/orlani-data';
import { explainRefusal } from 'qv/data/refusal';
import { ViewType } from 'qv/data/view-type';
import { Library } from 'qv/library/library';
import { LibraryItem } from 'qv/library/library-item';
import { showSpinner } from 'qv/storage/folder-contents-view-controller2';
import { Alert } from 'qv/ui/alert';
import { NavigationController } from 'qv/ui/navigation-controller';
import type { SpinView } from 'qv/ui/spin-view';
import { ViewController } from 'qv/ui/view-controller';
import { parseJsonBody } from 'qv/utils/json-body';
import { clientText, getString } from 'qv/utils/localization-string-handler';
import { refreshDocument } from 'qv/veveravod/client/document/document-refresh';
import { applyDocumentTheme } from 'qv/veveravod/client/document/document-theme';
import {
  type DocumentView,
  type DocumentViewClass,
  DocumentViewEvent,
  REFRESH_ITEM_ID,
} from 'qv/veveravod/client/document/document-view';
import { clearScenes, DOCUMENT_VIEWS, type DocumentViewName } from 'qv/veveravod/client/document/document-views';
import { chooseView, type OpenDocument } from 'qv/veveravod/client/document/view-choice';
import { SplashScreen } from 'qv/veveravod/client/splash-screen';
import { RefreshType } from 'qv/veveravod/publisher/publish/refresh-type';

export interface DocumentScreenOptions {
  libraryItem: LibraryItem;
  /** The root navigation. */
  parentNavigationController?: NavigationController;
  /** False when the document is reopened after an update, and so has no need to ask for another. */
  refresh?: boolean;
  /** The link that opened the document. */
  appServiceResource?: AppServiceResource | null;
  classes?: string;
}

const CONFIG_LOAD_DELAY_MS = 2000;
/** Most documents open sooner, and a spinner would only flicker. */
const SPINNER_DELAY_MS = 500;
const NO_CONNECTION = 'The connection to the server failed Please check your connection and try again later';

const logger = getLogger('qv.veveravod.client.DocumentViewController');

function reportUnsavedBookmarks(): void {
  Alert.show({ message: clientText('The bookmarks could not be saved') });
}

/** The screen of one open document. It owns the engine's report, and builds and drives the view for its view type. */
export class DocumentViewController extends ViewController {
  libraryItem: LibraryItem;
  engineReportID?: ReportId;
  document?: DocumentRecord;
  /** The top-level nodes. */
  filters?: NodeRecord[];

  private readonly _parentNavigationController?: NavigationController;
  private readonly _refresh: boolean;
  private readonly _appServiceResource: AppServiceResource | null;
  private _widgetViewController?: DocumentView;
  private _navigationController?: NavigationController;
  /** The view's preferences, as they were loaded or last saved. */
  private savedPreferences = '';
  private _syncInProcess = false;
  /** Set by `closeReport`. Answers that arrive afterwards are dropped. */
  private isClosed = false;
  private shownPath = '';
  private shownDate?: number;
  private configLoadTimer?: number;
  private readonly connectionWatch = new AbortController();

  constructor(options: DocumentScreenOptions) {
    if (!options?.libraryItem) throw 'Missing option: libraryItem';
    super({ classes: `${options.classes ?? ''} document-view-controller`.trim() });
    this.libraryItem = options.libraryItem;
    this._parentNavigationController = options.parentNavigationController;
    this._refresh = options.refresh ?? true;
    this._appServiceResource = options.appServiceResource ?? null;

    this.on(ViewController.EVENT_VIEW_WILL_DISAPPEAR, () => {
      this._navigationController?.trigger(ViewController.EVENT_VIEW_WILL_DISAPPEAR);
      this.saveWidgetPreferences();
    });
    for (const name of [ViewController.EVENT_VIEW_DID_APPEAR, ViewController.EVENT_VIEW_DID_DISAPPEAR]) {
      this.on(name, () => this._navigationController?.trigger(name));
    }
  }

  override onCreateView(): void {
    clearScenes();
    this.openReport();
  }

  override onDestroyView(): void {
    this.closeReport();
    super.onDestroyView();
  }

  override layout(): void {
    super.layout();
    const navigation = this._navigationController;
    if (!navigation || navigation._layoutRequested) return;
    navigation.measure();
    navigation.layout();
  }

  /** Opens the item's file and shows its view. When that cannot be done, it tells the user and closes the document. */
  async openReport(): Promise<void> {
    try {
      await this.spinDuring(this.showDocument());
    } catch (error) {
      if (this.isClosed) return;
      const failure = this.engineReportID
        ? 'Something failed while attempting to open the report'
        : 'Failed to open report';
      console.error(failure, error);
      logger.error(failure, error);
      await this.giveUp(explainRefusal(error) ?? clientText('This Orlani could not be opened'));
    }
  }

  /** Harmless twice. */
  closeReport(destroyView = true, clearRenderers = false): void {
    this.isClosed = true;
    clearTimeout(this.configLoadTimer);
    this.libraryItem.off(LibraryItem.EVENT_CHANGE, null, this);
    this.connectionWatch.abort();
    if (destroyView) {
      this.childViewControllers = [];
      this._navigationController?.destroy();
      this._navigationController = this._widgetViewController = undefined;
    }
    if (this.engineReportID) OrlaniData.closeReport(this.engineReportID);
    this.engineReportID = undefined;
    if (clearRenderers) clearScenes();
  }

  /** Stores the view's bookmarks. If the user `asked` for that, they are told when it fails. */
  saveWidgetPreferences(asked = false): void {
    if (!this.engineReportID) return;
    this._widgetViewController?.getWidgetPreferencesAsync(
      (preferences) => {
        if (!preferences) return;
        const text = JSON.stringify(preferences.toJson());
        this.libraryItem.savePreferences(text, this.savedPreferences);
        this.savedPreferences = text;
        if (asked) this.libraryItem.save().fail(reportUnsavedBookmarks);
      },
      (error) => logger.warn('The preferences could not be saved', error),
    );
  }

  /** Asks the server for newer data. Does nothing while the device is offline or a refresh is running. */
  async syncDocument(showMessages = true): Promise<void> {
    if (!isOnline() || this._syncInProcess) return;
    const button = this._widgetViewController?.getNavItem(REFRESH_ITEM_ID);
    const setRunning = (isRunning: boolean) => {
      this._syncInProcess = isRunning;
      if (button && !this.isClosed) button.spinnerEnabled = isRunning;
    };
    setRunning(true);
    const { libraryItem: item, document, shownPath, shownDate, _appServiceResource: appServiceResource } = this;
    await refreshDocument({ item, document, shownPath, shownDate, appServiceResource, showMessages });
    setRunning(false);
  }

  /** Covers the screen with a spinner if the work takes a while. Fails as the work does. */
  private async spinDuring(work: Promise<void>): Promise<void> {
    let spinner: SpinView | undefined;
    const timer = setTimeout(() => {
      // Looking for the element of a screen that has left would make it anew.
      if (!this.isClosed) spinner = showSpinner(this);
    }, SPINNER_DELAY_MS);
    try {
      await work;
    } finally {
      clearTimeout(timer);
      spinner?.hide();
    }
  }

  private async showDocument(): Promise<void> {
    const open = await this.readDocument();
    if (open) await this.buildView(open);
  }

  private async readDocument(): Promise<OpenDocument | undefined> {
    const { libraryItem } = this;
    this.shownPath = libraryItem.path;
    this.shownDate = libraryItem.downloadedAt?.valueOf();
    const reportID = await OrlaniData.openReport(this.shownPath);
    if (this.isClosed) {
      OrlaniData.closeReport(reportID);
      return undefined;
    }
    this.engineReportID = reportID;

    const [document, dashboard, firstMembers] = await Promise.all([
      OrlaniData.document(reportID),
      OrlaniData.roven(reportID),
      OrlaniData.children(reportID, null, 0, 1),
      applyDocumentTheme(libraryItem).then(() => SplashScreen.showIfAvailable(libraryItem)),
    ]);
    // Only these views list the top level as a filter. In others it is as long as the document.
    const viewType = document.viewType || libraryItem.viewType;
    const isFiltered = viewType === ViewType.ROVEN || viewType === ViewType.KIRVO;
    const filters = isFiltered ? await OrlaniData.children(reportID) : firstMembers;
    this.document = document;
    this.filters = filters;
    if (!dashboard?.items?.length && filters.length === 0) {
      Alert.show({
        title: clientText('This Orlani contains no chartable data'),
        message: clientText('Please check your data source'),
      });
    }
    return {
      reportID,
      document,
      filters,
      libraryItem,
      title: libraryItem.title,
      appServiceResource: this._appServiceResource,
      parentNavigationController: this._parentNavigationController,
    };
  }

  private async buildView(open: OpenDocument): Promise<void> {
    const [name, options] = (await chooseView(open)) ?? [];
    const View = name && (await this.loadView(name));
    if (this.isClosed || View === null) return;
    if (!View || !options) {
      console.warn('Invalid report type specified.');
      this.giveUp(clientText('This type of report cannot be opened with this version of Orlani'));
      return;
    }
    const view = new View(options);
    this._widgetViewController = view;
    if (view.onConfigLoad) this.configLoadTimer = window.setTimeout(() => view.onConfigLoad?.(), CONFIG_LOAD_DELAY_MS);
    this.showView(view);
    if (open.document.refreshType !== RefreshType.NONE) this.dimRefreshWhileOffline(view);
  }

  /** Its code may still be on the way when the first document opens, and is no fault of that when it does not arrive. */
  private async loadView(name: DocumentViewName): Promise<DocumentViewClass | null> {
    try {
      return await DOCUMENT_VIEWS[name]();
    } catch (error) {
      logger.error('The view could not be loaded', error);
      if (!this.isClosed) this.giveUp(getString(NO_CONNECTION));
      return null;
    }
  }

  private dimRefreshWhileOffline(view: DocumentView): void {
    const button = view.getNavItem(REFRESH_ITEM_ID);
    if (!button) return;
    const update = () => {
      button.enabled = isOnline();
    };
    update();
    for (const type of ['online', 'offline']) addEventListener(type, update, { signal: this.connectionWatch.signal });
  }

  private showView(view: DocumentView): void {
    const navigation = new NavigationController({ classes: 'widget-navigation-controller', smartEvents: true });
    this._navigationController = navigation;
    this.childViewControllers = [navigation];
    if (this._isVisible) navigation.trigger(ViewController.EVENT_VIEW_DID_APPEAR);

    view.buildWidgetPreferences(parseJsonBody<StoredPreferences>(this.libraryItem.widgetPreferences));
    this.savedPreferences = JSON.stringify(view.widgetPreferences?.toJson() ?? {});
    view.libraryItem = this.libraryItem;
    view.applyBookmark(view.widgetPreferences?.bookmarkForLastLocation).done(() => {
      view.measure();
      view.layout();
      if (this.document?.refreshType === RefreshType.AUTO && this._refresh) this.syncDocument(false);
      this.followParameterSet();
      view.on(DocumentViewEvent.REFRESH, () => this.syncDocument());
      this.$el.append(navigation.$el);
      navigation._handleAttachView();
    });
    view.on(DocumentViewEvent.SAVE_WIDGET_PREFERENCES, () => this.saveWidgetPreferences(true));
    navigation.pushViewController(view, null, true, false);
    SplashScreen.remove();
  }

  /** Another version of the document may have come, or come any time, which the parameter set on show has to follow. */
  private followParameterSet(): void {
    let wasOutdated = false;
    const update = () => {
      const isOutdated = Boolean(this.libraryItem.shownParameterSet?.isOutdated);
      if (isOutdated && !wasOutdated) this.syncDocument(false);
      wasOutdated = isOutdated;
    };
    update();
    this.libraryItem.on(LibraryItem.EVENT_CHANGE, update, this);
  }

  private async giveUp(message: string): Promise<void> {
    await Alert.show({ message });
    if (!this.isClosed) Library.getInstance().closeDocument(true);
  }
}
