/*
 * Shows the queue of document imports as a list in which a tap on a row cancels that import, and a
 * button in the bar cancels them all. Changes of the queue request a redraw, which reads the queue
 * afresh and sets the rows, the empty notice and the button together. The listening and the list
 * last from the creation of the view to its destruction, while the button and the notice belong to
 * the controller.
 */
import dayjs from 'dayjs';
import { FrameRequest } from 'platform/frame-request';
import { $ } from 'platform/page';
import { CollectionEvent } from 'qv/events/collection-event';
import { Operation } from 'qv/execution/operation';
import { ImportManager } from 'qv/storage/import-manager';
import type { ImportOperation } from 'qv/storage/import-operation';
import { createNotice } from 'qv/ui/screens/screen-notice';
import { ViewController, type ViewControllerOptions } from 'qv/ui/view-controller';
import { ButtonFactory } from 'qv/utils/button-factory';
import { getString } from 'qv/utils/localization-string-handler';
import { DocumentCell } from 'qv/veveravod/client/library/document-cell';
import { DocumentList } from 'qv/veveravod/client/library/document-list';
import { viewTypeIcon } from 'qv/veveravod/client/library/view-type-icon';
import rowTemplate from 'templates/qv/veveravod/client/library/download-listing-cell.html';

/** The row of one import, which a tap cancels. */
class DownloadCell extends DocumentCell {
  constructor() {
    super(rowTemplate);
  }

  show(job: ImportOperation): void {
    const { content, contentDateModified } = job;
    // The content's own date counts in seconds and is scaled to milliseconds for dayjs: 1700000000
    // becomes 1700000000000. If both dates are missing, the product is NaN, which is falsy, so the
    // row gets no date.
    const date = contentDateModified ?? Number(content.dateModified) * 1000;
    this.data = {
      contentName: content.displayName,
      icon: viewTypeIcon(content.view_type),
      date: date ? dayjs(date).format() : undefined,
      isDownloading: job.status === Operation.STATUS_EXECUTING,
    };
    // Rows are pooled, so the handler is renewed with each job; a tap then cancels the job shown
    // now and not one that the cell showed before.
    this.delegate = { tap: () => job.cancel() };
    this.followImport(job);
  }
}

/** The list of the documents that are on their way. */
export class DownloadViewController extends ViewController {
  isPresented: boolean;

  private readonly imports = ImportManager.getInstance().imports;
  private readonly clearButton = ButtonFactory.create({ type: ButtonFactory.TYPE_CANCEL, label: getString('Clear') });
  private readonly $notice = createNotice('recieve-icon', getString('veveravod_client.No Downloads'));
  private list?: DocumentList;
  /** The queue may lose a thousand jobs at once, with a change for each. */
  private readonly listing = new FrameRequest(() => this.showJobs());

  constructor(options: ViewControllerOptions & { isPresented?: boolean } = {}) {
    super({ ...options, title: getString('Downloads'), classes: 'library-view-controller download-view-controller' });
    this.isPresented = options.isPresented ?? false;
    this.navigationItem.leftContent = this.clearButton.on('tap', () => this.cancelAll());
  }

  override onCreateView(): JQuery {
    this.list = new DocumentList({ newInstance: () => new DownloadCell() });
    this.list.applyFunction = (cell: DownloadCell, _path, { job }: { job: ImportOperation }) => cell.show(job);
    // The last argument is the key by which onDestroyView takes this listener off again.
    this.imports.on(CollectionEvent.COLLECTION_CHANGE, () => this.listing.request(), this);
    this.showJobs();
    return $('<div>').append(this.list.el, this.$notice);
  }

  override layout(): void {
    super.layout();
    this.list?.layout();
  }

  override onDestroyView(): void {
    // Listening ends before the pending frame is cancelled, so that no change can request another
    // redraw of a list that is about to go.
    this.imports.off(CollectionEvent.COLLECTION_CHANGE, null, this);
    this.listing.cancel();
    this.list?.destroy();
    this.list = undefined;
    super.onDestroyView();
  }

  private showJobs(): void {
    const isEmpty = this.imports.length === 0;
    // Each job is wrapped as { job } because the list's applyFunction takes that member out of the
    // row.
    this.list?.showRows(this.imports.toArray().map((job) => ({ job })));
    this.$notice.toggle(isEmpty);
    this.clearButton[isEmpty ? 'disable' : 'enable']();
  }

  /** From the last, so that none of them is started on the way. */
  private cancelAll(): void {
    for (const job of this.imports.toArray().reverse()) job.cancel();
  }
}
