/*
 * Carries on an exchange between the engine and a template's servers until the engine returns a
 * finished document. `hydrate` opens the template as a report and starts the import, and `follow`
 * decides by each reply whether the exchange is over. If the engine wants data, `follow` calls
 * `requestData`, which fetches it, hands it over and passes the next reply back to `follow`. The
 * requests of one report therefore run strictly one after another, and their progress climbs
 * through the nested operations to the one that the caller holds.
 */
import type { HttpRequestRecord, ImportReply, ReportId } from 'platform/engine-protocol/actions';
import type { DocumentRecord } from 'platform/engine-protocol/document';
import { getLogger } from 'platform/logging';
import { TemplateAPI } from 'qv/api/template-api';
import { OrlaniData } from 'qv/data/orlani-data';
import { Operation } from 'qv/execution/operation';
import { chain, rejected, resolved } from 'qv/execution/settled';
import { withoutQuery } from 'qv/utils/addresses';

type Hydration = Operation<DocumentRecord>;
type ReportProgress = (fraction: number) => void;

const logger = getLogger('qv.data.TemplateImporter');

function start(name: string, work: (reportProgress: ReportProgress) => JQuery.Promise<DocumentRecord>): Hydration {
  // The inner function names `operation` before it is assigned, which works because it runs only
  // after `execute` below.
  const operation: Hydration = new Operation(() =>
    work((fraction) => operation.trigger(Operation.PROGRESS_EVENT, fraction)),
  );
  operation.name = name;
  operation.execute();
  return operation;
}

/** Does what the engine's reply asks, up to the finished document. */
function follow(
  reportId: ReportId,
  reply: ImportReply | undefined,
  reportProgress: ReportProgress,
  mayPrompt: boolean,
): JQuery.Promise<DocumentRecord> {
  // A document ends the exchange, even if the reply names a request as well.
  if (reply?.document) return resolved(reply.document);
  // With neither a document nor a request there is nothing to go on with, so even an empty reply
  // becomes a failure, with the engine's message if it gave one.
  if (!reply?.httpRequest) return rejected(reply?.error?.message);
  if (reply.progress) reportProgress(reply.progress.fractionComplete);
  const step = TemplateImporter.requestData(reportId, reply.httpRequest, mayPrompt);
  // Each request is an operation of its own, so its progress must be passed on here to reach the
  // outermost one.
  return step.on(Operation.PROGRESS_EVENT, (_event, fraction) => reportProgress(fraction)).promise;
}

/** Fills in a template: the engine names one HTTP request at a time, and is handed the answer. */
export const TemplateImporter = {
  getLogger: () => logger,

  /** Writes the document to `destinationPath`. The operation has started, and raises `PROGRESS_EVENT`. */
  hydrate(templatePath: string, destinationPath: string, mayPrompt = true): Hydration {
    const files = `template ${templatePath}. ZPX: ${destinationPath}`;
    return start('TemplateImporter Hydrate', (reportProgress) => {
      logger.debug(`Open template at path ${templatePath} to ${destinationPath}`);
      // The report has to stay open for every answer handed over during the import, so it is
      // closed only when the whole chain has ended, in success or failure.
      return chain(OrlaniData.openReport(templatePath, false), (reportId) => {
        logger.debug(`Import template at path ${templatePath}`);
        // The closing 1 is reported after a failure too, but only if the first reply asked for a
        // request. A template that needs none raises no progress.
        return chain(OrlaniData.import(reportId, destinationPath), (reply) =>
          follow(reportId, reply, reportProgress, mayPrompt).always(() => reply?.httpRequest && reportProgress(1)),
        )
          .done(() => logger.debug(`Hydration complete for ${files}`))
          .fail((failure) => logger.debug(`Hydration failed for ${files}`, failure))
          .always(() => OrlaniData.closeReport(reportId));
      });
    });
  },

  /** Fetches one request for the engine, and then those that follow from it. */
  requestData(reportId: ReportId, httpRequest: HttpRequestRecord, mayPrompt = true): Hydration {
    const { url } = httpRequest;
    return start('TemplateImporter requestData', (reportProgress) => {
      logger.debug(`Template Importer request data: ${withoutQuery(url)}`);
      const request = TemplateAPI.requestData(httpRequest, false);
      request.mayPrompt = mayPrompt;
      const fetched = request.execute();
      fetched.fail((failure) => logger.debug(`Odata request failed ${withoutQuery(url)}`, failure));
      const handedOver = chain(fetched, ({ data, headers, reply }) =>
        OrlaniData.httpResponse(reportId, { httpResponse: { url, headers, statusCode: reply.status } }, data),
      );
      // The engine answers a response in the same form as the import itself, so the same step
      // handles both.
      return chain(handedOver, (reply) => follow(reportId, reply, reportProgress, mayPrompt));
    });
  },
};
