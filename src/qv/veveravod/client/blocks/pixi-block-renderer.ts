import { Graphics, type IPointData } from 'pixi.js-legacy';
import type { DataObjectRecord } from 'platform/engine-protocol/configuration';
import type { DataRecord } from 'platform/engine-protocol/data';
import type { ScenePointerEvent } from 'platform/scene/scene-pointer-event';
import { setProperties } from 'platform/set-properties';
import { Alignment } from 'qv/layout/alignment';
import { forSkin } from 'qv/styles/skin';
import { PixiLabel } from 'qv/ui/pixi-label';
import { PixiView, type PixiViewOptions } from 'qv/ui/pixi-view';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { LinkUtil } from 'qv/utils/link-util';
import type { IndexPath } from 'qv/utils/path-util';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';

export const BlockColorPart = { BACKGROUND: 'background', SHADOW: 'shadow', TEXT: 'text', BORDER: 'border' } as const;

export type BlockColorPart = (typeof BlockColorPart)[keyof typeof BlockColorPart];

/** What the dashboard tells a block about a gesture. */
export interface GestureDetails {
  originalEvent?: ScenePointerEvent;
}

/** Settings of a label, under the names of its properties. */
export type LabelSettings = Partial<Omit<PixiLabel, 'label'>> & { label?: string };

/** A block's one large number, which grows with its box up to a size that still suits its neighbours. */
export const FIGURE: LabelSettings = {
  autoSize: true,
  maxFontSize: 72,
  hAlign: Alignment.CENTER,
  vAlign: Alignment.MIDDLE,
};

const COLORS = {
  LIGHT: { background: 0xffffff, text: 0x666666, border: 0xe5e5e5, shadow: 0x000000 },
  DARK: { background: 0x1f1f1f, text: 0x999999, border: 0x2e2e2e, shadow: 0x000000 },
};

const PADDING = 10;
const SELECTION = { color: 0x0380c2, width: 2 };
const LINK_GLYPH = { text: ',', font: 'Brenic Icons Thin', width: 50, height: 35 };
/** A drag that starts this close to the top of the selected block still scrolls the dashboard. */
const SCROLL_BAND_HEIGHT = 100;
/** Changes come in bursts, and each burst costs one bitmap. */
const CACHE_DELAY_MS = 60;

interface BlockProperties {
  data?: DataRecord | null;
  configuration?: DataObjectRecord | null;
  selected: boolean;
  colSpan: number;
  rowSpan: number;
  cornerRadius: number;
}

/**
 * The frame of a dashboard block: a card with a title, a link glyph and a border while it is selected. Each kind of
 * block draws into `content`, and keeps the user's choices in a `State`, which the dashboard holds for it.
 */
export class PixiBlockRenderer<State extends object | null = object | null> extends PixiView {
  static readonly HEADER_HEIGHT = 34;

  widgetMetadata?: WidgetMetadata;
  /** The block's place among the dashboard's items. */
  path?: IndexPath;
  readonly content: PixiView;

  private readonly properties: BlockProperties = { selected: false, colSpan: 1, rowSpan: 1, cornerRadius: 0 };
  private readonly colors = forSkin(COLORS);
  private readonly card = new Graphics();
  private readonly titleLabel: PixiLabel;
  private linkGlyph?: PixiLabel;
  /** The views that are destroyed with the block. */
  private readonly parts: PixiView[] = [];
  private held?: { dataObjectId?: string; state: State };
  private cachesItself = false;
  private cacheTimer?: number;

  constructor(options: PixiViewOptions = {}) {
    super(options);
    this.name = 'block';
    this.addChild(this.card);
    const style = { fontSize: '10pt', fontWeight: 'bold', fill: this._getColorForPart(BlockColorPart.TEXT) } as const;
    this.titleLabel = this.addLabel({ name: 'title', left: PADDING, top: PADDING, truncate: true, style }, this);
    this.content = this.addPart(new PixiView(options), this);
    setProperties(this.content, {
      left: PADDING,
      right: PADDING,
      top: PixiBlockRenderer.HEADER_HEIGHT,
      bottom: PADDING,
    });
  }

  get data(): DataRecord | null | undefined {
    return this.properties.data;
  }

  set data(record: DataRecord | null | undefined) {
    this.change('data', record);
  }

  get configuration(): DataObjectRecord | null | undefined {
    return this.properties.configuration;
  }

  set configuration(configuration: DataObjectRecord | null | undefined) {
    this.change('configuration', configuration);
  }

  /** The cells that the block covers in the dashboard's grid. */
  get colSpan(): number {
    return this.properties.colSpan;
  }

  set colSpan(span: number) {
    if (this.change('colSpan', span)) this.invalidateLayout();
  }

  get rowSpan(): number {
    return this.properties.rowSpan;
  }

  set rowSpan(span: number) {
    if (this.change('rowSpan', span)) this.invalidateLayout();
  }

  get cornerRadius(): number {
    return this.properties.cornerRadius;
  }

  set cornerRadius(radius: number) {
    this.change('cornerRadius', radius);
  }

  /** Only the selected block takes input, and it is always drawn live. */
  get selected(): boolean {
    return this.properties.selected;
  }

  set selected(selected: boolean) {
    if (!this.change('selected', selected)) return;
    this.recache();
    this.onSelectedChange();
  }

  override get pending(): boolean {
    return super.pending;
  }

  /** A block that has data goes on showing it until the new data arrives. */
  override set pending(pending: boolean) {
    super.pending = pending && !this.data;
  }

  /** Whether the block is drawn from a bitmap whenever it is neither selected nor changing. */
  get autoCacheAsBitmap(): boolean {
    return this.cachesItself;
  }

  set autoCacheAsBitmap(automatic: boolean) {
    this.cachesItself = automatic;
    this.recache();
  }

  /** The user's choices for the shown data object, changed in place. A state from a bookmark may lack any field. */
  get blockState(): State {
    const dataObjectId = this.configuration?.id;
    if (!this.held || this.held.dataObjectId !== dataObjectId) this.held = { dataObjectId, state: this.createState() };
    return this.held.state;
  }

  set blockState(state: State | null | undefined) {
    if (!state || state === this.held?.state || !this.blockState) return;
    this.held = { dataObjectId: this.configuration?.id, state };
    this.invalidateProperty('blockState');
  }

  /** Begins a new state. The old one stays as it is, since others may still hold it. */
  forgetState(): void {
    this.held = undefined;
    this.invalidateProperty('blockState');
  }

  mouseOverIn(): void {}

  mouseOverOut(): void {}

  /** Whether the block takes a gesture that starts on it, rather than leaving it to the dashboard. */
  handlesEvent(_type: string, { originalEvent }: GestureDetails = {}): boolean {
    return !originalEvent || !this._headerHitTest(originalEvent.global);
  }

  /** Asks for the block to become a bitmap once it has come to rest, or drops the bitmap at once. */
  cacheAsBitmap(cached = true): void {
    if (cached && !this.selected && !this.destroyed) {
      this.cacheTimer ??= window.setTimeout(() => this.cacheWhenSettled(), CACHE_DELAY_MS);
      return;
    }
    clearTimeout(this.cacheTimer);
    this.cacheTimer = undefined;
    this.displayObject.cacheAsBitmap = false;
  }

  override render(changes: Changes): void {
    this.recache();
    super.render(changes);
    if (hasChanged(changes, 'configuration') && this.configuration) this.showHeader(this.configuration);
    if (hasChanged(changes, 'selected', 'cornerRadius')) this.drawCard();
  }

  override layout(): void {
    this.recache();
    super.layout();
    this.drawCard();
  }

  /** A bitmap that lies between the screen's pixels is blurred. */
  override position(): void {
    super.position();
    this.displayObject.position.set(Math.round(this.x ?? 0), Math.round(this.y ?? 0));
  }

  override destroy(): this {
    if (this.destroyed) return this;
    this.cacheAsBitmap(false);
    for (const part of this.parts) part.destroy();
    this.removeChild(this.card);
    this.card.destroy();
    return super.destroy();
  }

  /** The state of a data object that is shown for the first time. A kind without choices has none. */
  protected createState(): State {
    return null as State;
  }

  protected onSelectedChange(): void {}

  /** Adds a view that is destroyed with the block. */
  protected addPart<Part extends PixiView>(part: Part, parent: PixiView = this.content): Part {
    this.parts.push(part);
    parent.addChild(part);
    return part;
  }

  protected addLabel(settings: LabelSettings, parent: PixiView = this.content): PixiLabel {
    return this.addPart(setProperties(new PixiLabel({ renderer: this.renderer }), settings), parent);
  }

  /** Makes a view answer to a click or a tap anywhere in its box. */
  protected onTap({ displayObject }: PixiView, listener: () => void): void {
    displayObject.eventMode = 'static';
    displayObject.on('click', listener).on('tap', listener);
  }

  /** The block's picture is about to change. */
  protected recache(): void {
    this.cacheAsBitmap(false);
    if (this.cachesItself) this.cacheAsBitmap();
  }

  protected _getColorForPart(part: BlockColorPart = BlockColorPart.BACKGROUND): number {
    return this.colors[part];
  }

  private _headerHitTest(global: IPointData): boolean {
    return this.displayObject.toLocal(global).y < SCROLL_BAND_HEIGHT;
  }

  private change<Name extends keyof BlockProperties>(name: Name, value: BlockProperties[Name]): boolean {
    if (value === this.properties[name]) return false;
    this.properties[name] = value;
    this.invalidateProperty(name);
    return true;
  }

  /** Waits until the block is at rest: after the delay alone, a slow device might keep a half-drawn picture. */
  private cacheWhenSettled(): void {
    this.cacheTimer = undefined;
    if (!this.isSettled) {
      this.cacheAsBitmap();
      return;
    }
    this.displayObject.cacheAsBitmap = true;
    // The next draw makes the bitmap. Unless it is asked for now, it would be the first frame of a scroll.
    this.renderer?.invalidate();
  }

  private showHeader({ title, link }: DataObjectRecord): void {
    const hasLink = Boolean(link?.value);
    this.titleLabel.label = title;
    this.titleLabel.right = hasLink ? LINK_GLYPH.width : PADDING;
    if (hasLink) this.linkGlyph ??= this.addLinkGlyph();
    if (this.linkGlyph) this.linkGlyph.visible = hasLink;
  }

  private addLinkGlyph(): PixiLabel {
    const { text: label, font: fontFamily, width, height } = LINK_GLYPH;
    const style = { fontFamily, fontSize: '20px', fill: this._getColorForPart(BlockColorPart.TEXT) };
    const alignment = { hAlign: Alignment.CENTER, vAlign: Alignment.MIDDLE };
    const glyph = this.addLabel({ name: 'link', label, style, top: 0, right: 0, width, height, ...alignment }, this);
    glyph.displayObject.cursor = 'pointer';
    this.onTap(glyph, () => {
      const link = this.configuration?.link?.value;
      if (link) LinkUtil.open(link);
    });
    return glyph;
  }

  private drawCard(): void {
    const { cornerRadius } = this;
    const outline = { color: this._getColorForPart(BlockColorPart.BORDER), width: 1 };
    this.card
      .clear()
      .lineStyle({ ...(this.selected ? SELECTION : outline), alignment: 0 })
      .beginFill(this._getColorForPart())
      .drawRoundedRect(0, 0, Math.round(this.pixelWidth), Math.round(this.pixelHeight), cornerRadius)
      .endFill();
  }
}
