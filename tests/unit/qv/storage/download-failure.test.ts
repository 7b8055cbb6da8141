import { NativeHttpError } from 'qv/api/native-http-error';
import { explanationOf } from 'qv/storage/download-failure';
import { expect, test } from 'vitest';

test.each([
  ['{"error":"access_denied","error_description":"Ask Kim for access."}', 'Ask Kim for access.'],
  ['Closed for maintenance', 'Closed for maintenance'],
  ['{"error":"server_error"}', 'check your connection'],
  ['{"error":"invalid_token"}', 'Access Denied', 401],
  ['\n<html><h1>502 Bad Gateway</h1></html>', 'check your connection'],
  ['', 'check your connection'],
])('explains a download that failed with the answer %j', (body, explanation, http_status = 502) => {
  expect(explanationOf(new NativeHttpError({ code: 1, source: '', target: '', http_status, body }))).toContain(
    explanation,
  );
});

test('says why a template could not be filled in', () => {
  const reason = 'Request 1 (/a.csv): the server answered with status 403';
  expect(explanationOf(reason)).toContain(reason);
});
