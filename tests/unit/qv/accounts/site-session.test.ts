import { endSiteSession, getLeaver, keepSiteSession } from 'qv/accounts/site-session';
import { User } from 'qv/accounts/user';
import { expect, test, vi } from 'vitest';

test('a leaver is remembered until the site gives any answer, or until they are back', async () => {
  const request = vi.spyOn(window, 'fetch').mockResolvedValueOnce(new Response(null, { status: 501 }));
  endSiteSession('u');
  expect(getLeaver()).toBe('u');
  await expect.poll(getLeaver).toBeNull();

  request.mockRejectedValue(new TypeError('no connection'));
  endSiteSession('u');
  await expect.poll(() => request.mock.settledResults.at(-1)?.type).toBe('rejected');
  dispatchEvent(new Event('online'));
  expect(request).toHaveBeenCalledTimes(3);
  keepSiteSession(User.fromObject({ uid: 'u', serverURL: 'https://another.example' }));
  expect(getLeaver()).toBe('u');
  keepSiteSession(User.fromObject({ uid: 'u', serverURL: `${location.origin}/v1` }));
  expect(getLeaver()).toBeNull();
  await expect.poll(() => request.mock.settledResults.at(-1)?.type).toBe('rejected');
  dispatchEvent(new Event('online'));
  expect(request).toHaveBeenCalledTimes(3);
});
