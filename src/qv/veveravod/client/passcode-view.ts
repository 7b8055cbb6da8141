import { native } from 'platform/native';
import { $ } from 'platform/page';
import { Passcode } from 'qv/accounts/passcode';
import { accountsOf, type User } from 'qv/accounts/user';
import { digest, UserSettings } from 'qv/accounts/user-settings';
import { isOnline } from 'qv/api/network-state';
import type { ArrayList } from 'qv/collections/array-list';
import { showLockLayer } from 'qv/ui/screens/lock-layer';
import type { ViewController } from 'qv/ui/view-controller';
import { getString } from 'qv/utils/localization-string-handler';
import { DISABLED_CSS_CLASS, PasscodeScreen } from 'qv/veveravod/client/passcode/passcode-screen';
import { PasscodeSequence, SequenceEvent } from 'qv/veveravod/client/passcode/passcode-sequence';

const NEVER = 0;
const WHEN_OFFLINE = 1;
const ALWAYS = 2;
const VIBRATION_MS = 500;

/** The passcode lock. It follows the strictest policy of all accounts, and keeps only the passcode's digest. */
export class PasscodeView {
  /** How strict each status of a policy is. */
  static readonly BEHAVIORS: Readonly<Record<string, number | undefined>> = {
    [Passcode.STATUS_DISABLED]: NEVER,
    [Passcode.STATUS_OFFLINE]: WHEN_OFFLINE,
    [Passcode.STATUS_ENABLED]: ALWAYS,
  };
  /** Raised on the prompt's screen. */
  static readonly EVENT_CHALLENGE_PASSED = 'challengePassed';
  static readonly EVENT_ENTERED = SequenceEvent.ENTERED;
  static readonly EVENT_CONFIRMED = SequenceEvent.CONFIRMED;
  static readonly DISABLED_CSS_CLASS = DISABLED_CSS_CLASS;

  private static instance?: PasscodeView;

  /** The users whose accounts' passcode policies apply. */
  users?: ArrayList<User>;
  /** Presents the screens on a phone. */
  parentView?: ViewController;

  private readonly settings = new UserSettings();
  private sequence?: PasscodeSequence;
  private prompt?: { lift: () => void; screen: PasscodeScreen };

  static getInstance(): PasscodeView {
    PasscodeView.instance ??= new PasscodeView();
    return PasscodeView.instance;
  }

  /** The level, in `BEHAVIORS`, of the strictest policy. */
  get promptingBehavior(): number {
    return Math.max(NEVER, ...this.policies.map(({ level }) => level));
  }

  /** The most digits that any policy in force asks for. */
  get requiredLength(): number {
    return Math.max(0, ...this.policies.filter(({ level }) => level > NEVER).map(({ length }) => length));
  }

  get hasPasscode(): boolean {
    return this.settings.password !== '' && !this.validate('');
  }

  get needsUpgrade(): boolean {
    return this.settings.passwordLength < this.requiredLength;
  }

  get needsPrompting(): boolean {
    return this.promptingBehavior === ALWAYS;
  }

  get needsOfflinePrompting(): boolean {
    return this.promptingBehavior === WHEN_OFFLINE;
  }

  get isOffline(): boolean {
    return !isOnline();
  }

  validate(digits: string): boolean {
    return digest(digits) === this.settings.password;
  }

  /** Locks the app if the policy says so. A passcode that has become too short has to be replaced instead. */
  challenge(): void {
    this.closePrompt();
    this.clearNeedlessPassword();
    const isDue = this.needsPrompting || (this.needsOfflinePrompting && this.isOffline);
    if (!this.hasPasscode || !isDue) return;
    if (!this.needsUpgrade) this.openPrompt('Enter Passcode', 'enterKey');
    else if (!this.sequence) this.openUpgrade();
  }

  /** Has the user choose a passcode if one is required and none is set. */
  register(): void {
    if (!this.hasPasscode && this.needsUpgrade) this.openSequence();
  }

  /** Once no account asks for a passcode, forgets it, and takes down the screens that ask for it or for a new one. */
  clearNeedlessPassword(): void {
    if (!this.users || this.promptingBehavior !== NEVER) return;
    if (this.hasPasscode) this.settings.setPassword('');
    this.closePrompt();
    this.closeSequence();
  }

  private get policies(): { level: number; length: number }[] {
    return (this.users?.toArray() ?? []).flatMap(accountsOf).map(({ passcode }) => ({
      level: PasscodeView.BEHAVIORS[passcode?.status ?? ''] ?? NEVER,
      length: Number(passcode?.length) || 0,
    }));
  }

  private openSequence(): void {
    if (this.sequence) return;
    const sequence = new PasscodeSequence(this.requiredLength);
    this.sequence = sequence;
    sequence.navigation.on(PasscodeView.EVENT_CONFIRMED, (_event: unknown, passcode: string) => {
      this.settings.setPassword(passcode);
      this.closeSequence();
    });
    sequence.present(this.parentView);
  }

  private closeSequence(): void {
    const { sequence } = this;
    this.sequence = undefined;
    sequence?.close();
  }

  /** The current passcode is asked for on the prompt's layer, since the sequence leaves the app in sight. */
  private openUpgrade(): void {
    const isWrong = (digits: string) => digits.length >= this.settings.passwordLength && !this.validate(digits);
    const screen = this.openPrompt('Enter your current passcode', 'atOnce', isWrong);
    screen.on(PasscodeView.EVENT_CHALLENGE_PASSED, () => this.openSequence());
  }

  private openPrompt(
    instructionKey: string,
    submit: 'enterKey' | 'atOnce',
    rejects?: (digits: string) => boolean,
  ): PasscodeScreen {
    const instruction = getString(`veveravod_client.${instructionKey}`);
    const screen: PasscodeScreen = new PasscodeScreen({
      title: instruction,
      instruction,
      submit,
      rejects,
      onSubmit: (digits) => {
        if (this.validate(digits)) {
          screen.trigger(PasscodeView.EVENT_CHALLENGE_PASSED);
          this.closePrompt();
        } else if (submit === 'enterKey') {
          native.vibrate?.(VIBRATION_MS);
          screen.refuse();
        }
      },
    });
    const lift = showLockLayer($('<div class="passcodePrompt qv-theme-dark">').append(screen.$el));
    this.prompt = { lift, screen };
    return screen;
  }

  private closePrompt(): void {
    this.prompt?.screen.destroy();
    this.prompt?.lift();
    this.prompt = undefined;
  }
}
