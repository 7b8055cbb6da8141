/*
 * Puts one button in a card for each sample alert, and a tap opens the matching one. The keys of
 * `ALERTS` become the button labels, and the entries are turned into the map of actions that
 * `actionButtons` expects.
 */
import { actionButtons } from 'dev/sample-screens';
import { section } from 'dev/specimen';
import { $ } from 'platform/page';
import { Alert, type AlertOptions } from 'qv/ui/alert';
import { AlertStyle } from 'qv/ui/alertClasses/alert-style';

const ALERTS: Record<string, AlertOptions> = {
  Notice: { title: 'Download Failed', message: 'The server did not answer. Check your connection and try again.' },
  Question: {
    title: 'Delete Account',
    message: 'Its documents will be removed from this device.',
    cancelButton: 'Cancel',
    otherButtons: [{ label: 'Delete', destructive: true }],
  },
  Choices: { title: 'Update Complete', cancelButton: 'Later', otherButtons: ['Update Now', 'Keep Both Versions'] },
  'Sign-in': {
    title: 'Sign In',
    message: 'analytics.example.com',
    style: AlertStyle.LOGIN,
    cancelButton: 'Cancel',
    otherButtons: ['Sign In'],
    // Passes only when each value is non-empty: `['dana', '']` fails, while an empty list passes
    // because `every` is true for it.
    validator: (values) => values.every(Boolean),
  },
};

export function show(holder: HTMLElement): void {
  // The same options object is handed over on each tap, so a change made to it would show the next
  // time.
  const actions = Object.entries(ALERTS).map(([name, options]) => [name, () => Alert.show(options)]);
  $(section(holder, 'Alerts')).append(actionButtons(Object.fromEntries(actions)));
}
