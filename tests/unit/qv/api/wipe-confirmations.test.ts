/*
 * Calls once with a series of orders and notes whether each runs its confirm callback, while the
 * clock stands at 100.
 */
import { $ } from 'platform/page';
import { User } from 'qv/accounts/user';
import { WipeConfirmations } from 'qv/api/wipe-confirmations';
import { expect, test, vi } from 'vitest';

test('an order is confirmed anew only for another account, or when it was given after the confirmation', () => {
  const user = User.fromObject({ uid: 'u', serverURL: 'https://h', accounts: [{ uid: 'a' }, { uid: 'b' }] });
  const confirmations = new WipeConfirmations();
  vi.spyOn(performance, 'now').mockReturnValue(100);
  const isConfirmed = (accountUID: string | undefined, askedAt: number) => {
    const confirm = vi.fn(() => $.Deferred().resolve().promise());
    confirmations.once({ user, accountUID, askedAt }, confirm);
    return confirm.mock.calls.length > 0;
  };
  expect([isConfirmed('a', 1), isConfirmed('a', 2)]).toEqual([true, false]);
  // An order without an account is confirmed anew after "a", but that confirmation then covers "b"
  // too.
  expect([isConfirmed(undefined, 3), isConfirmed('b', 4), isConfirmed(undefined, 5)]).toEqual([true, false, false]);
  // 101 lies after the confirmation at 100, so the order counts as new.
  expect(isConfirmed('a', 101)).toBe(true);
});
