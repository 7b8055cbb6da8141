import type { DataObjectRecord } from 'platform/engine-protocol/configuration';
import { FrameRequest } from 'platform/frame-request';
import { getLogger } from 'platform/logging';
import { SpinView } from 'qv/ui/spin-view';
import { View2, type View2Options } from 'qv/ui/view2';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { getString } from 'qv/utils/localization-string-handler';
import type { BlockState, ClassicBlock } from 'qv/veveravod/client/blocks/classic/block-state';

export interface BlockContentOptions extends View2Options {
  fixedSize?: boolean;
}

const SPINNER_LOOK = { color: '#fff', background: 'rgba(0,0,0,0.3)' };

const logger = getLogger('qv.veveravod.client.blocks.BlockContentBase');

/** Base of what fills the body of a classic block. It fetches the block's data under a spinner; subclasses draw it. */
export class BlockContentBase extends View2 {
  /** True while all blocks have one size, false while they span the cells of a grid. */
  fixedSize: boolean;

  private block?: ClassicBlock;
  private hydrated = false;
  private isDestroyed = false;
  private spinner?: SpinView;
  /** Data that is at hand, or arrives within the frame, never gets a spinner. */
  private readonly spinnerRequest = new FrameRequest(() => this.showSpinner());

  constructor(options: BlockContentOptions = {}) {
    super(options);
    this.fixedSize = options.fixedSize ?? false;
  }

  /** Whether any block's data has arrived yet. */
  get dataHydrated(): boolean {
    return this.hydrated;
  }

  get data(): ClassicBlock | undefined {
    return this.block;
  }

  set data(block: ClassicBlock) {
    this.setData(block);
  }

  get config(): DataObjectRecord | null {
    return this.block?.config ?? null;
  }

  set isVisible(_visible: boolean) {}

  get isSelected(): boolean {
    return false;
  }

  set isSelected(_selected: boolean) {}

  /** If the provider holds its data, `dataProviderHydrated` has run when this returns. */
  setData(block: ClassicBlock): void {
    this.block = block;
    this.$el.removeAttr('data-failure');
    this.spinnerRequest.request();
    const isCurrent = () => block === this.block && !this.isDestroyed;
    block.dataProvider
      .getData()
      .done(() => isCurrent() && this.onDataLoaded())
      .fail((reason) => isCurrent() && this.onDataFailed(reason));
  }

  onCreateView(): void {
    this.invalidateLayout();
  }

  override render(changes: Changes): void {
    super.render(changes);
    if (hasChanged(changes, 'data')) this.onCreateView();
  }

  /** Renders the template again, for a block or else for the current one. */
  createTmplModelFromData(block = this.block): object | undefined {
    this.tmplModel = block?.config;
    return block?.config;
  }

  override destroy(): this {
    this.isDestroyed = true;
    this.spinnerRequest.cancel();
    super.destroy();
    this.$el.remove();
    return this;
  }

  /** Where the user's choices go. */
  protected get blockState(): BlockState {
    return this.block?.stateProperties ?? {};
  }

  /** The current block's data has arrived. */
  protected dataProviderHydrated(): void {}

  private onDataLoaded(): void {
    this.dismissSpinner();
    this.hydrated = true;
    this.dataProviderHydrated();
  }

  /** The style sheet shows the message in place of whatever an earlier block left behind. */
  private onDataFailed(reason: unknown): void {
    logger.warn('Failed to load a block', reason);
    this.dismissSpinner();
    this.$el.attr('data-failure', getString('veveravod_client.The data could not be loaded'));
  }

  private showSpinner(): void {
    this.spinner ??= SpinView.show(this.$el, null, SpinView.SIZE_MEDIUM, null, SPINNER_LOOK);
  }

  private dismissSpinner(): void {
    this.spinnerRequest.cancel();
    this.spinner?.hide();
    this.spinner = undefined;
  }
}
