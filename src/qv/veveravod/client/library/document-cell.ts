import 'css/library/document-row.css';
import type { TransferProgress } from 'platform/native/file-transfer';
import type { Template } from 'qv/core/template';
import { Operation } from 'qv/execution/operation';
import type { ImportOperation } from 'qv/storage/import-operation';
import { ProgressBar } from 'qv/ui/progress-bar';
import { TableViewCell2 } from 'qv/ui/tableViewClasses/table-view-cell2';
import { ViewDataRenderer } from 'qv/ui/view-data-renderer';
import type { Changes } from 'qv/ui/viewClasses/validating-view';
import { getString } from 'qv/utils/localization-string-handler';

/** A row that shows a document, and a bar while that is on its way. */
export class DocumentCell extends TableViewCell2 {
  private readonly details: ViewDataRenderer;
  private fraction?: number;
  private bar?: ProgressBar;
  private followedImport?: ImportOperation | null;

  constructor(tmpl: Template) {
    super({ className: 'library-listing-cell' });
    this.details = new ViewDataRenderer({ tmpl });
    this.contentView = this.details;
  }

  /** Below 1 it shows as a bar, and as an indefinite one when it is not finite. */
  get progress(): number | undefined {
    return this.fraction;
  }

  set progress(fraction: number | undefined) {
    const shown = fraction === 1 ? undefined : fraction;
    if (shown === this.fraction) return;
    this.fraction = shown;
    this.invalidateProperty('progress');
  }

  override render(changes: Changes): void {
    super.render(changes);
    if (this.fraction === undefined) {
      this.bar?.$el.remove();
      this.bar = undefined;
      return;
    }
    this.bar ??= new ProgressBar({ label: getString('Downloading') });
    this.bar.progress = this.fraction;
    this.bar.validate();
    const holder = this.details.getPart('download-progress');
    if (holder.is(':empty')) holder.append(this.bar.$el);
  }

  override destroy(): this {
    this.followedImport = null;
    this.details.destroy();
    return super.destroy();
  }

  /** Shows the progress of the job once it runs, in place of that of the one before. */
  protected followImport(job: ImportOperation | null): void {
    const running = job?.status === Operation.STATUS_EXECUTING ? job : null;
    if (running === this.followedImport) return;
    this.followedImport = running;
    this.progress = undefined;
    running?.promise.progress(({ loaded, total }: TransferProgress) => {
      // The cell may have been recycled for another row since.
      if (this.followedImport === running) this.progress = total ? loaded / total : Number.POSITIVE_INFINITY;
    });
  }
}
