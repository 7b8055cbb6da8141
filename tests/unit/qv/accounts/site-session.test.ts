/*
 * Follows the reminder of a user who has left the site, with a faked clock and prepared answers to
 * the requests that end the session.
 */
import { endSiteSession, getLeaver, keepSiteSession } from 'qv/accounts/site-session';
import { User } from 'qv/accounts/user';
import { afterEach, expect, test, vi } from 'vitest';

const MINUTE = 60_000;

afterEach(() => vi.useRealTimers());

test('a leaver is remembered until the site itself gives any answer, or until they are back', async () => {
  vi.useFakeTimers();
  // The first call fails at once, and the 503 a minute later does not count as the site's own
  // answer. The 501 after another minute does, and ends the reminder.
  const request = vi
    .spyOn(window, 'fetch')
    .mockRejectedValueOnce(new TypeError('no connection'))
    .mockResolvedValueOnce(new Response(null, { status: 503 }))
    .mockResolvedValueOnce(new Response(null, { status: 501 }))
    .mockRejectedValue(new TypeError('no connection'));
  await endSiteSession('u');
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect(request).toHaveBeenCalledTimes(2);
  expect(getLeaver()).toBe('u');
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect(getLeaver()).toBeNull();

  await endSiteSession('u');
  keepSiteSession(User.fromObject({ uid: 'u', serverURL: 'https://another.example' }));
  expect(getLeaver()).toBe('u');
  keepSiteSession(User.fromObject({ uid: 'u', serverURL: `${location.origin}/v1` }));
  expect(getLeaver()).toBeNull();
  await vi.advanceTimersByTimeAsync(MINUTE);
  // Three calls belong to the first leaver and one to the second, whose return stops further
  // attempts.
  expect(request).toHaveBeenCalledTimes(4);
});
