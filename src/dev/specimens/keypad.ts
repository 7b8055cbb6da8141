/*
 * Shows a passcode screen in a navigation stack and connects its keypad to the display. Each
 * change of the pin redraws the dots, and each submission ends in the error state.
 */
import { $ } from 'platform/page';
import type { Keypad } from 'qv/ui/keypad';
import { NavigationController } from 'qv/ui/navigation-controller';
import { TemplateViewController } from 'qv/ui/template-view-controller';
import pinRegistrationTemplate from 'templates/qv/account/pin-registration.html';

export function show(holder: HTMLElement): void {
  const screen = new TemplateViewController<object, { keypad: Keypad }>({
    title: 'Set Passcode',
    tmpl: pinRegistrationTemplate,
    tmplModel: { instruction: 'Enter a passcode with 4 or more digits' },
    hasKORM: true,
  });
  $(holder).append(new NavigationController({ rootViewController: screen }).$el);

  const keypad = screen.view?.keypad;
  // Without a view or a keypad in it, the screen stays visible but has no handlers.
  if (!keypad) return;
  // Typing clears the error and shows one dot for each digit, never the digits.
  keypad.onChange = () => screen.$el.removeClass('state-error').find('#pinInput').text('•'.repeat(keypad.pin.length));
  keypad.onSubmit = () => {
    // The reset comes before the error class, because a change it reports would remove that class
    // again.
    keypad.resetPin();
    screen.$el.addClass('state-error');
  };
}
