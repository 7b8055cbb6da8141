import { native } from 'platform/native';
import { TemplateImporter } from 'qv/data/template-importer';
import { Operation } from 'qv/execution/operation';
import { OperationQueue } from 'qv/execution/operation-queue';
import { rejected } from 'qv/execution/settled';
import type { LibraryItem } from 'qv/library/library-item';
import { UidUtil } from 'qv/utils/uid-util';
import { DeveloperOptions } from 'qv/veveravod/client/developer-options';

export const TEMPLATES_UNAVAILABLE = 'Templates not available';

/** A hydration that ends sooner than this shows no progress at all. */
const PROGRESS_DELAY_MS = 100;

/** Fills in one library item's template. Raises `PROGRESS_EVENT`: a fraction, or infinity while there is none yet. */
export class TemplateImport extends Operation<LibraryItem> {
  readonly _itemId: string;

  constructor(
    readonly item: LibraryItem,
    private readonly mayPrompt = true,
  ) {
    super();
    this._itemId = item.id;
    this.name = `TemplateImportManager Import ${item.id}`;
    this.executionFunction = () => {
      if (item.templates.length === 0) return item;
      return DeveloperOptions.getInstance().zpt ? this.hydrate() : rejected(TEMPLATES_UNAVAILABLE);
    };
  }

  private async hydrate(): Promise<LibraryItem> {
    const { item } = this;
    TemplateImporter.getLogger().debug(`Hydrating libraryItem ${item.id}`);
    const report = (fraction: number) => this.trigger(Operation.PROGRESS_EVENT, fraction);
    const timer = setTimeout(() => report(Number.POSITIVE_INFINITY), PROGRESS_DELAY_MS);
    try {
      // The caller's object may be older than the import that brought the template.
      await item.save();
      const template = item.templates[item.selectedTemplateIndex] ?? item.templates[0];
      const name = UidUtil.generateUID();
      const fullPath = `/${item.directoryPath}/${name}.zpx`;
      const dataDirectory = (native.appinfo?.dataDirectory ?? '').replace(/\/$/, '');
      const hydration = TemplateImporter.hydrate(template.path, dataDirectory + fullPath, this.mayPrompt);
      await hydration.on(Operation.PROGRESS_EVENT, (_event, fraction) => {
        clearTimeout(timer);
        report(fraction);
      }).promise;
      item.replaceFileAt(item.selectedFileIndex, { name, fullPath });
      await item.save();
      return item;
    } finally {
      clearTimeout(timer);
    }
  }
}

/** Fills in template documents from their servers, one at a time. */
export class TemplateImportManager {
  private static instance?: TemplateImportManager;

  readonly imports = new OperationQueue<TemplateImport>();

  static getInstance(): TemplateImportManager {
    TemplateImportManager.instance ??= new TemplateImportManager();
    return TemplateImportManager.instance;
  }

  /**
   * Any item may be handed in: one without templates is resolved with as it is. `mayPrompt` tells whether the user may be
   * asked for a password.
   */
  import(libraryItem: LibraryItem, mayPrompt?: boolean): TemplateImport {
    const job = new TemplateImport(libraryItem, mayPrompt);
    this.imports.addItem(job);
    job.promise.always(() => job.off());
    return job;
  }

  findByID(itemId: string): TemplateImport | null {
    return this.imports.find((job) => job._itemId === itemId);
  }
}
