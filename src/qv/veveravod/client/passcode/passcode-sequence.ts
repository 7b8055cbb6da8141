/*
 * Walks the user through typing a passcode of at least the given length and then typing it again,
 * on two screens of one navigation controller. Submitting the first raises `ENTERED` and pushes
 * the second, which is built around the digits just typed; submitting that raises `CONFIRMED`.
 * Nothing is stored or closed here: whoever listens on `navigation` has to keep the passcode and
 * call `close()`.
 */
import { $ } from 'platform/page';
import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import { FormFactor } from 'qv/data/device/form-factor';
import { NavigationController } from 'qv/ui/navigation-controller';
import { Popover } from 'qv/ui/popover';
import type { ViewController } from 'qv/ui/view-controller';
import { clientText, getString } from 'qv/utils/localization-string-handler';
import { barButton, PasscodeScreen, type PasscodeScreenOptions } from 'qv/veveravod/client/passcode/passcode-screen';

const POPOVER_WIDTH = 340;
const POPOVER_HEIGHT = 440;

/** Raised on the sequence's navigation controller as each screen is passed, with the passcode. */
export const SequenceEvent = {
  ENTERED: 'entered',
  CONFIRMED: 'confirmed',
} as const;

/** The screens on which a passcode is chosen and confirmed. There is no way out but to finish. */
export class PasscodeSequence {
  readonly navigation: NavigationController;

  /**
   * Undoes whichever presentation was chosen. Until `present()` has run it is unset, and `close()`
   * does nothing.
   */
  private dismiss?: () => void;

  constructor(private readonly length: number) {
    this.navigation = new NavigationController({ rootViewController: this.newScreen(), classes: 'passcode-sequence' });
  }

  /** Slides up over `parent` on a phone, and is a modal popover elsewhere. */
  present(parent?: ViewController): void {
    if (parent && FormFactor.getCurrent() === FormFactor.PHONE) this.presentOver(parent);
    else this.presentInPopover();
    BackButtonController2.sharedInstence().push(() => {}, this.navigation.el);
  }

  close(): void {
    this.dismiss?.();
  }

  /**
   * Climbs to the topmost presented controller, and ties `dismiss` to that one rather than to the
   * parent first passed in.
   */
  private presentOver(parent: ViewController): void {
    if (parent.presentedViewController) {
      this.presentOver(parent.presentedViewController);
      return;
    }
    parent.presentViewController(this.navigation);
    this.dismiss = () => parent.dismissViewController();
  }

  private presentInPopover(): void {
    const popover = new Popover({ classes: 'passcode-popover' });
    popover.modal = true;
    popover.blockDismiss = true;
    popover.width = POPOVER_WIDTH;
    popover.height = POPOVER_HEIGHT;
    popover.content = this.navigation;
    $(popover).one(Popover.EVENT_DISMISS, () => this.navigation.destroy());
    popover.show();
    this.dismiss = () => {
      // The block that holds the popover open has to be lifted before its own dismissal.
      popover.blockDismiss = false;
      popover.dismiss();
    };
  }

  private newScreen(): PasscodeScreen {
    const instruction = `${clientText('Enter a passcode with')} ${this.length} ${clientText('or more digits')}`;
    // With a length of 4, "123" is not accepted, while "1234" and "12345" both are.
    const accepts = (digits: string) => digits.length >= this.length;
    const screen = this.screen({ instruction, accepts, submit: { label: getString('Next') } }, (passcode) => {
      this.navigation.trigger(SequenceEvent.ENTERED, passcode);
      this.push(this.confirmationScreen(passcode, screen));
    });
    return screen;
  }

  private confirmationScreen(passcode: string, first: PasscodeScreen): PasscodeScreen {
    const instruction = clientText('Re-enter your passcode');
    const accepts = (digits: string) => digits === passcode;
    // Stays quiet until enough digits are typed: for "1234", "19" is neither accepted nor
    // rejected, but "1243" is rejected.
    const rejects = (digits: string) => digits.length >= passcode.length && digits !== passcode;
    const screen = this.screen({ instruction, accepts, rejects, submit: { label: getString('Save') } }, () =>
      this.navigation.trigger(SequenceEvent.CONFIRMED, passcode),
    );
    // The first screen was muted when it was passed, so it has to listen again, and this one must
    // stop first or both would hear the keyboard.
    screen.navigationItem.leftContent = barButton(getString('reset'), () => {
      screen.mute();
      first.startOver();
      this.navigation.popToViewController(first);
    });
    return screen;
  }

  private screen(options: Omit<PasscodeScreenOptions, 'title' | 'onSubmit'>, onPassed: (digits: string) => void) {
    const screen: PasscodeScreen = new PasscodeScreen({
      ...options,
      title: clientText('Set Passcode'),
      // Muting comes before `onPassed`, which may bring up another listening keypad. The digits
      // survive it because they were read beforehand.
      onSubmit: (digits) => {
        screen.mute();
        onPassed(digits);
      },
    });
    return screen;
  }

  /** The device's back button does not lead back through the sequence. */
  private push(screen: PasscodeScreen): void {
    this.navigation.pushViewController(screen, undefined, false, false);
  }
}
