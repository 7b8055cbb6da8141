/*
 * Extends the platform's logger of a given name so that it tags its messages, carries custom
 * fields and sends to further destinations chosen by type. The constructor checks the name, lets a
 * setup find or extend the logger, attaches the configured appenders and returns that logger. The
 * extension consists of own properties that shadow the logger's usual methods, so a call such as
 * `info` runs through the setup that added them, which writes tags, fields and a load id to its
 * layout before it logs. Destroying the logger removes these properties, and the next factory for
 * the name adds them anew.
 */
import { union } from 'es-toolkit';
import { AjaxAppender, BrowserConsoleAppender, InPageAppender, PopUpAppender } from 'platform/log-appenders';
import { JsonLayout } from 'platform/log-layouts';
import { type Appender, getLogger, Level, Logger } from 'platform/logging';
import { $ } from 'platform/page';
import { ApiAppender } from 'qv/logging/api-appender';
import { ClientLoggingApi } from 'qv/logging/client-logging-api';
import { ParameterValidator } from 'qv/utils/parameter-validator';
import { UidUtil } from 'qv/utils/uid-util';

/** A list, or one text with commas. */
type Tags = string | readonly string[];

export interface AppenderConfig {
  /** "popup", "ajax", "inPage", "api" or "console". */
  type: string;
  /**
   * DEBUG when left out, which is above TRACE.
   */
  threshold?: Level;
  /** For "ajax" an address, for "api" the name of a server resource. */
  target?: string;
  batchSize?: number;
  startVisible?: boolean;
}

type AppenderConfigs = AppenderConfig | readonly AppenderConfig[];
type CustomFields = { tags?: Tags } & Record<string, unknown>;
/**
 * The second and third arguments are ignored, so an error passed there is not logged; custom
 * fields count only in fourth place.
 */
type Send = (message: unknown, _unused?: unknown, _alsoUnused?: unknown, customFields?: CustomFields) => void;

interface Additions extends Record<Lowercase<Level['name']>, Send> {
  get tags(): string[];
  set tags(value: Tags);
  appenders: Record<string, Appender>;
  attachAppender(configs: AppenderConfigs): void;
  hasAppender(type: string): boolean;
  /** Slides the in-page console in or out. */
  toggleVisibility(): void;
  destroy(): void;
}

/** A logger that tags its messages and knows its appenders by type. */
export type ClientLogger = Additions & Logger;

const API_CLIENT_EVENTS = 'clientEvents';
const IN_PAGE_APPENDER_ELEMENT_ID = 'in-page-logger';

/**
 * Rethrows whatever the validator throws as an `Error` with the same text, so that callers have
 * one kind of exception to catch.
 */
function check(value: unknown, type: string | string[], name: string, required = true): void {
  try {
    ParameterValidator.validate(value, type, name, required);
  } catch (complaint) {
    throw new Error(String(complaint));
  }
}

/**
 * Splits and trims a text, so "a, b" gives ["a", "b"], while the members of a list are taken as
 * they are. The result is a new array, so later changes to the caller's list do not reach the
 * logger; undefined gives an empty list.
 */
function toTagList(tags: Tags | undefined, name: string): string[] {
  check(tags, ['string', 'array'], name, false);
  return typeof tags === 'string' ? tags.split(',').map((tag) => tag.trim()) : [...(tags ?? [])];
}

function createHiddenContainer(): HTMLElement {
  const style = { height: 240, width: '100%', display: 'none' };
  return $('<div>', { id: IN_PAGE_APPENDER_ELEMENT_ID }).css(style).prependTo(document.body)[0];
}

function createAppender({ type, target, batchSize, startVisible }: AppenderConfig): Appender | undefined {
  switch (type) {
    case 'popup':
      return new PopUpAppender();
    case 'ajax':
      check(target, 'string', 'url');
      return new AjaxAppender(String(target));
    case 'inPage':
      check(startVisible, 'boolean', 'startVisible', false);
      // Unless `startVisible` is true, the console goes into a hidden container at the top of the
      // body, which must exist by then. `toggleVisibility` needs such a container to slide.
      return new InPageAppender(startVisible ? undefined : createHiddenContainer());
    case 'api':
      check(target, 'string', 'target');
      check(batchSize, 'number', 'batchSize', false);
      // The target is compared when a batch is sent, and a batch for any name but "clientEvents"
      // goes nowhere.
      return new ApiAppender(
        (text) => target === API_CLIENT_EVENTS && ClientLoggingApi.getInstance().postClientEvents(text),
      );
    case 'console':
      return new BrowserConsoleAppender();
    default:
      return undefined;
  }
}

function isConfigured(logger: Logger): logger is ClientLogger {
  return 'tags' in logger;
}

/** One factory's share of a logger: its appenders, at most one of each type, and the layout that they have in common. */
class LoggerSetup {
  readonly logger: ClientLogger;
  private readonly layout = new JsonLayout();
  private readonly attachedTypes = new Set<string>();
  private loadId = UidUtil.generateUID();

  constructor(name: string, tags: string[]) {
    const logger = getLogger(name);
    // Extending a logger twice would start its tags and its record of appenders from nothing, so
    // one that already has them is taken as it is.
    this.logger = isConfigured(logger) ? logger : this.configure(logger);
    this.logger.tags = union(this.logger.tags, tags);
    // Messages logged before the page's load event carry one id and those after it another. A
    // setup made after that event keeps its first id.
    addEventListener('load', () => this.renewLoadId(), { once: true });
  }

  /**
   * Takes one configuration or a list. Within a setup the first of a type wins: a second "console"
   * is skipped, even with another threshold, and so is an unknown type. A failed check throws
   * midway, and the appenders attached before it stay.
   */
  attach(configs: AppenderConfigs): void {
    for (const config of [configs].flat()) {
      check(config.type, 'string', 'type');
      const appender = this.attachedTypes.has(config.type) ? undefined : createAppender(config);
      if (!appender) continue;
      appender.threshold = config.threshold ?? ClientLoggerFactory.DEFAULT_LOG_LEVEL;
      if ('layout' in appender) appender.layout = this.layout;
      this.attachedTypes.add(config.type);
      this.logger.addAppender(appender);
      this.logger.appenders[config.type] = appender;
    }
  }

  private renewLoadId(): void {
    this.loadId = UidUtil.generateUID();
  }

  private configure(logger: Logger): ClientLogger {
    let tags: string[] = [];
    const sender =
      (level: Level): Send =>
      (message, _unused, _alsoUnused, customFields) =>
        this.send(level, message, customFields);

    const additions: Additions = {
      get tags(): string[] {
        return tags;
      },
      set tags(value: Tags) {
        tags = toTagList(value, 'tags');
      },
      appenders: {},
      attachAppender: (configs) => this.attach(configs),
      // Asks for own keys only, so that a name every object inherits, such as "toString", does not
      // pass for an appender.
      hasAppender: (type) => Object.hasOwn(additions.appenders, type),
      toggleVisibility() {
        const { inPage } = additions.appenders;
        if (inPage instanceof InPageAppender && inPage.container) $(inPage.container).slideToggle();
      },
      destroy() {
        // Has to come before the call below: it removes the `destroy` that shadows the
        // prototype's, along with `tags`, by which `isConfigured` recognises an extended logger.
        for (const name of Object.keys(additions)) Reflect.deleteProperty(logger, name);
        Logger.prototype.destroy.call(logger);
      },
      trace: sender(Level.TRACE),
      debug: sender(Level.DEBUG),
      info: sender(Level.INFO),
      warn: sender(Level.WARN),
      error: sender(Level.ERROR),
      fatal: sender(Level.FATAL),
    };
    // The logger itself holds nothing back, which leaves the choice to the threshold of each
    // appender.
    logger.level = Level.TRACE;
    // Copies descriptors, not values: `Object.assign` would read `tags` once and lose its getter
    // and setter. The `appenders` object stays shared, so what `attach` records there is what
    // `hasAppender` finds.
    return Object.defineProperties(logger, Object.getOwnPropertyDescriptors(additions)) as ClientLogger;
  }

  /** Custom fields stay on the layout for later messages, until they are replaced. */
  private send(level: Level, message: unknown, customFields: CustomFields = {}): void {
    // The message's own tags come first: "a, b" on a logger tagged "c" gives ["a", "b", "c"].
    // Duplicates are kept here, unlike in the constructor.
    const tags = [...toTagList(customFields.tags, 'customFields.tags'), ...this.logger.tags];
    for (const [name, value] of Object.entries({ ...customFields, tags })) {
      // Values must be ones that `JSON.stringify` accepts; a cycle makes the logging call throw.
      this.layout.setCustomField(name, JSON.stringify(value));
    }
    this.layout.setCustomField('loadId', this.loadId);
    this.logger.log(level, [message]);
  }
}

/** What `new ClientLoggerFactory` gives is the logger. */
export interface ClientLoggerFactory extends ClientLogger {}

/** Gives the logger of a name tags and further destinations. A second factory for the name adds to the first's. */
// biome-ignore lint/suspicious/noUnsafeDeclarationMerging: the constructor returns an object with all those members.
export class ClientLoggerFactory {
  static readonly DEFAULT_LOGGING_URL = '/api/2/client_events';
  static readonly DEFAULT_LOG_LEVEL = Level.DEBUG;
  static readonly LEVEL_TRACE = Level.TRACE;
  static readonly LEVEL_DEBUG = Level.DEBUG;
  static readonly LEVEL_INFO = Level.INFO;
  static readonly LEVEL_WARN = Level.WARN;
  static readonly LEVEL_ERROR = Level.ERROR;
  static readonly LEVEL_FATAL = Level.FATAL;
  static readonly API_CLIENT_EVENTS = API_CLIENT_EVENTS;
  static readonly IN_PAGE_APPENDER_ELEMENT_ID = IN_PAGE_APPENDER_ELEMENT_ID;
  static readonly TOGGLE_LOGGER_VISIBILITY = 'toggleLogger';

  constructor(name: string, appenderConfigs: AppenderConfigs = [], tags?: Tags) {
    check(name, 'string', 'name');
    const setup = new LoggerSetup(name, toTagList(tags, 'tags'));
    // Since the constructor returns the logger, `instanceof ClientLoggerFactory` is false for the
    // result.
    setup.attach(appenderConfigs);
    // biome-ignore lint/correctness/noConstructorReturn: there is one logger for each name, whoever asks for it.
    return setup.logger;
  }
}
