/*
 * Builds the Settings screen from a model and a list of groups, and turns changes of the model
 * into stored settings. A switch changes the model under its key, the model's change event leads
 * to onChange, and that hands the value to the sync settings, the developer options or the theme.
 * The hidden groups are in the list from the start and wait for debugMode or developerMode to
 * become true in the model. The counts that lead there belong to one screen instance, so a new
 * screen starts from zero.
 */
import { native } from 'platform/native';
import type { AppInfo } from 'platform/native/plugins';
import { setProperties } from 'platform/set-properties';
import { ScreenNames } from 'qv/client/tracking/screen-names';
import { SpecifierType } from 'qv/data/settings/specifier-type';
import { Environment } from 'qv/environment/environment';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { ComparisonOperation } from 'qv/execution/comparison-operation';
import { SyncManager } from 'qv/storage/sync-manager';
import { readSyncSettings, writeSyncSettings } from 'qv/storage/sync-settings';
import {
  type GroupDescription,
  type SettingsGroup,
  SettingsViewController2,
  type SettingsViewController2Options,
} from 'qv/ui/settings-view-controller2';
import { GroupView } from 'qv/ui/settingsViewClasses/group-view';
import { CellHeight } from 'qv/ui/tableViewClasses/cell-height';
import { TableViewCell2 } from 'qv/ui/tableViewClasses/table-view-cell2';
import { ButtonFactory } from 'qv/utils/button-factory';
import { clientText, getString } from 'qv/utils/localization-string-handler';
import { Configuration } from 'qv/veveravod/client/configuration';
import { DeveloperOptions } from 'qv/veveravod/client/developer-options';
import { emailLog, viewLog } from 'qv/veveravod/client/manager/developer-log';
import { ThemeManager } from 'qv/veveravod/client/theme-manager';
import { TourManager } from 'qv/veveravod/client/tour/tour-manager';

const VERSION_TAPS_FOR_DEBUG = 5;
const LOGGING_CHANGES_FOR_DEVELOPER = 11;
/**
 * The key of the group and the key of its item, joined as the model nests them. If either is
 * renamed in everydayGroups, this must follow, or the switch is no longer saved.
 */
const WIFI_ONLY_PATH = 'syncing.wifiOnly';

const { TYPE_GROUP, TYPE_BUTTON, TYPE_CHECKBOX } = SpecifierType;

const checkbox = (title: string, key: string, checked: boolean) => ({ type: TYPE_CHECKBOX, title, key, checked });
const button = (label: string, callback: () => void) => ({ type: TYPE_BUTTON, label, callback });
const onlyWhile = (key: string) => [{ type: ComparisonOperation.EQUALS, key, value: true }];

/**
 * Parts that are absent drop out without leaving a double space: the name "4.2." with debugMode on
 * and the platform "Android" gives "4.2 (Debug) (Android)", and without the other two just "4.2".
 */
function versionText({ versionName = '', debugMode, platform }: AppInfo): string {
  // The name of a build without a revision ends in the dot before it.
  return [versionName.replace(/\.$/, ''), debugMode && '(Debug)', platform && `(${platform})`]
    .filter(Boolean)
    .join(' ');
}

/** For support and for developers, and so in English only. */
function hiddenGroups(options: DeveloperOptions): GroupDescription[] {
  return [
    {
      type: TYPE_GROUP,
      title: 'Debug',
      conditions: onlyWhile('debugMode'),
      items: [
        button('View Log', viewLog),
        button('Email Log', emailLog),
        checkbox('Persistent Logging', 'persistentLogging', options.persistentLogging),
      ],
    },
    {
      type: TYPE_GROUP,
      title: 'Developer',
      conditions: onlyWhile('developerMode'),
      items: [
        checkbox('Developer Mode', 'developerMode', options.developerMode),
        checkbox('Dark Theme', 'theme', options.theme === ThemeManager.DARK_THEME),
        checkbox('Roven V1', 'rovenV1', options.rovenV1),
        checkbox('Template Documents', 'zpt', options.zpt),
      ],
    },
  ];
}

export interface ManagerSettingsOptions extends SettingsViewController2Options {
  isPresented?: boolean;
  /** Where the tour may lead. */
  showSamples?: () => void;
}

/** The Settings screen. Tapping the version reveals "Debug", and switching its logging over and over "Developer". */
export class ManagerSettingsViewController extends SettingsViewController2 {
  /** The screen has been closed, by the user or by the tour. */
  static readonly EVENT_CLOSE = 'part-action-close';

  private readonly options = DeveloperOptions.getInstance();
  private readonly showSamples?: () => void;
  private versionTaps = 0;
  private loggingChanges = 0;

  constructor({ showSamples, ...options }: ManagerSettingsOptions = {}) {
    super({ ...options, title: getString('Settings') });
    this.showSamples = showSamples;
    this.screenName = ScreenNames.SETTINGS;

    const { wifiOnly } = readSyncSettings();
    const { developerMode, persistentLogging } = this.options;
    // With logging already on, "Debug" shows without any taps, so the switch that turns it off can
    // be reached. "Developer" still needs its own option: persistentLogging true and developerMode
    // false shows the first group only.
    this.model = { syncing: { wifiOnly }, debugMode: developerMode || persistentLogging, developerMode };
    this.groups = [...this.everydayGroups(wifiOnly), ...hiddenGroups(this.options)];
    // Subscribed only after the model and the groups are set, so that nothing written while
    // filling them counts as a change by the user.
    this.model.on<[PropertyChangeEvent]>(PropertyChangeEvent.PROPERTY_CHANGE, (_event, { path, value }) =>
      this.onChange(path, Boolean(value)),
    );

    const done = ButtonFactory.create({
      type: ButtonFactory.TYPE_CLOSE,
      label: getString('Done'),
      classes: 'part-action-close completion',
    });
    this.navigationItem.rightContent = done.on('tap', (event) => {
      event.preventDefault();
      this.close();
    });
  }

  /**
   * Which groups appear depends on the host and its configuration. Without native.appinfo there is
   * no version row to tap, and "Debug" then shows only if one of its options was on beforehand.
   */
  private everydayGroups(wifiOnly: boolean): SettingsGroup[] {
    const groups: SettingsGroup[] = [];
    if (!Environment.isChrome()) {
      const items = [checkbox(clientText('Wi-Fi Only'), 'wifiOnly', wifiOnly)];
      groups.push({ type: TYPE_GROUP, title: clientText('Syncing'), key: 'syncing', items });
    }
    if (!Configuration.getInstance().json?.OrlaniRemoveTour) {
      const items = [{ ...button(clientText('View'), () => this.showTour()), key: 'showTour' }];
      groups.push({ type: TYPE_GROUP, title: clientText('Orlani Zaderudar Tour'), items });
    }
    if (native.appinfo) groups.push(this.versionGroup(native.appinfo));
    return groups;
  }

  private versionGroup(appinfo: AppInfo): GroupView {
    const row = new TableViewCell2({ className: 'table-view-group', width: '100%', height: CellHeight.SINGLE });
    row.data = { label: clientText('Version'), detailLabel: versionText(appinfo) };
    row.pressable = false;
    row.on(TableViewCell2.EVENT_TAP, () => {
      // Compares for equality, so the fifth tap alone sets the flag and later ones leave the model
      // as it is. The taps may be any time apart.
      if (++this.versionTaps === VERSION_TAPS_FOR_DEBUG) this.model.set('debugMode', true);
    });
    return setProperties(new GroupView(), { type: SpecifierType.TYPE_GROUP_VIEW, headerText: ' ', content: row });
  }

  /**
   * A change of debugMode matches no branch, so revealing "Debug" by taps is not stored and ends
   * with this screen.
   */
  private onChange(path: string | undefined, isOn: boolean): void {
    if (path === WIFI_ONLY_PATH) {
      writeSyncSettings({ wifiOnly: isOn });
      // Comes after the write, so that the sync can already go by the new value.
      SyncManager.getInstance().sync();
    } else if (path === 'persistentLogging') {
      this.options.persistentLogging = isOn;
      // Switching on and off both count. If logging was off at first, the eleventh change turns it
      // on and reveals "Developer"; the twenty-second does so again, should developer mode have
      // been switched off meanwhile. Setting the model raises a change of its own, which returns
      // here and stores developerMode in the last branch.
      if (++this.loggingChanges % LOGGING_CHANGES_FOR_DEVELOPER === 0) this.model.set('developerMode', true);
    } else if (path === 'theme') {
      this.options.theme = isOn ? ThemeManager.DARK_THEME : null;
      // Assigning a theme is what applies the override, or lifts it.
      const themes = ThemeManager.getInstance();
      Object.assign(themes, { theme: themes.theme });
    } else if (path === 'developerMode' || path === 'rovenV1' || path === 'zpt') {
      this.options[path] = isOn;
    }
  }

  private showTour(): void {
    TourManager.showTour();
    // Merely closing the tour leaves Settings open. Any other action closes Settings first, so
    // that it no longer covers the place the tour leads to; "samples" goes on to the sample
    // documents only in a Chrome host, and only if the caller passed showSamples.
    TourManager.onNextAction((action) => {
      if (action === 'close') return;
      this.close();
      if (action === 'samples' && Environment.isChrome()) this.showSamples?.();
    });
  }

  /**
   * Serves both the Done button and the tour. The event is raised even when there is no parent to
   * dismiss the screen, so a listener hears of the closing either way.
   */
  private close(): void {
    this.parentViewController?.dismissViewController();
    this.trigger(ManagerSettingsViewController.EVENT_CLOSE);
  }
}
