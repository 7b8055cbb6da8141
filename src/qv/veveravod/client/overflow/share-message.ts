/*
 * Builds an e-mail draft from a document's title and link without sending or opening anything. The
 * platform picks the template, and `isHtml` goes into the draft too, so that the body and its
 * declared format agree.
 */
import { native } from 'platform/native';
import type { EmailDraft } from 'platform/native/plugins';
import { Deployment } from 'qv/api/deployment';
import { ShareAPI } from 'qv/api/share-api';
import { DevicePlatform } from 'qv/environment/device-platform';
import htmlBody from 'templates/qv/veveravod/client/overflow/email-body-template.html';
import textBody from 'templates/qv/veveravod/client/overflow/email-body-template-text.html';

/** The e-mail that offers a document's link: HTML from an Android device, and plain text from any other. */
export function shareMessage(
  { title, viewType }: { title: string; viewType?: string | null },
  reportUrl: string,
): EmailDraft {
  const platform = native.device?.platform;
  const isHtml = platform === DevicePlatform.ANDROID;
  // Both templates get the same model, so a field added here is available to either.
  const model = { viewType, platform, title, reportUrl, appUrl: ShareAPI.APP_URL };
  const body = (isHtml ? htmlBody : textBody)(model, { siteUrl: `https://${Deployment.productDomain}` });
  return { subject: title, body, isHtml, to: [], cc: [], bcc: [], attachments: [] };
}
