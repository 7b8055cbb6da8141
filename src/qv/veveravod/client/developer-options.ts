import { deviceStorage } from 'platform/device-storage';
import { EventSource } from 'qv/events/event-source';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { BindingUtil } from 'qv/utils/binding-util';
import { ObjectUtil } from 'qv/utils/object-util';

const STORAGE_KEY = 'OrlaniDeveloperOptions';
const CONSTRUCTION_KEY = Symbol('getInstance');

/** Switches for developers. Assigning any but `zpt` raises "propertyChange" and writes them to local storage. */
export class DeveloperOptions extends EventSource {
  private static instance?: DeveloperOptions;

  /** Keeps the developer log across restarts. */
  declare persistentLogging: boolean;
  declare developerMode: boolean;
  /** A skin that overrides the theme's own. */
  declare theme: string | null | undefined;
  /** Shows dashboards with the first-generation view. */
  declare rovenV1: boolean;
  /** Handles template documents too, until the next start. */
  zpt = false;

  static {
    BindingUtil.setup(DeveloperOptions, ['persistentLogging', 'developerMode', 'theme', 'rovenV1']);
  }

  /** Use `getInstance`. */
  constructor(key?: symbol) {
    super();
    if (key !== CONSTRUCTION_KEY)
      throw new Error('This class cannot be instantiated manually.  Use static getInstance()');
    this.persistentLogging = false;
    this.developerMode = false;
    this.rovenV1 = false;
  }

  static getInstance(): DeveloperOptions {
    if (!DeveloperOptions.instance) {
      DeveloperOptions.instance = new DeveloperOptions(CONSTRUCTION_KEY);
      DeveloperOptions.instance.connectToStorage();
    }
    return DeveloperOptions.instance;
  }

  /** The extensions of the documents that servers are asked to list. */
  get documentTypes(): readonly string[] {
    return this.zpt ? ['zpx', 'zpt'] : ['zpx'];
  }

  serialize(): string {
    const { persistentLogging, developerMode, theme, rovenV1 } = this;
    return JSON.stringify({ persistentLogging, developerMode, theme, rovenV1 });
  }

  /** Assigns the stored members to `target`, by default a new set of options that is not kept in storage. */
  deserialize(text: string | null, target = new DeveloperOptions(CONSTRUCTION_KEY)): DeveloperOptions {
    return text === null ? target : ObjectUtil.apply(JSON.parse(text), target);
  }

  private connectToStorage(): void {
    try {
      this.deserialize(deviceStorage.getItem(STORAGE_KEY), this);
    } catch (error) {
      // The developer log depends on these options, so it cannot take this warning.
      console.warn('The stored developer options are unreadable; the defaults apply.', error);
    }
    this.on(PropertyChangeEvent.PROPERTY_CHANGE, () => deviceStorage.setItem(STORAGE_KEY, this.serialize()));
  }
}
