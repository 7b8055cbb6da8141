/*
 * Sorts links by scheme into those opened in a window, those raised as intents and those refused,
 * by recording both outlets for one call.
 */
import { LinkUtil } from 'qv/utils/link-util';
import { NativeClient } from 'qv/veveravod/client/native-client';
import { expect, test, vi } from 'vitest';

function open(link: string) {
  // Stubbed so that no window really opens; the intent listener is likewise removed again because
  // the client is shared between calls.
  const windows = vi.spyOn(window, 'open').mockReturnValue(null);
  const intents: string[] = [];
  const client = NativeClient.getInstance().on(NativeClient.EVENT_INTENT, (_, address: string) =>
    intents.push(address),
  );
  LinkUtil.open(link);
  client.off(NativeClient.EVENT_INTENT);
  return { windows: windows.mock.calls, intents };
}

test.each(['https://news.example/a?b=c', 'tel:+123', 'mailto:a@b.example'])('%s opens outside the app', (link) => {
  expect(open(link)).toEqual({ windows: [[link, '_system', 'noopener']], intents: [] });
});

test.each(['orlani://server.example/doc?id=1', 'orlani-http://server.example/doc?id=1'])('%s is an intent', (link) => {
  expect(open(link)).toEqual({ windows: [], intents: [`${link}&linkedDocument=true`] });
});

// The second row hides the scheme behind a space, a control character, a tab and mixed case, which
// URL parsers strip or ignore.
test.each([
  'javascript:alert(1)',
  ' \u0001JaVa\tScript:alert(1)',
  'javascript://x/%0Aalert(1)',
  'data:text/html,x',
  'vbscript:x',
  'blob:https://a.example/1',
  'file:///etc/passwd',
])('%j is refused', (link) => {
  expect(open(link)).toEqual({ windows: [], intents: [] });
});
