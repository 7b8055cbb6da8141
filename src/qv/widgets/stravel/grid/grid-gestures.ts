import { Easing, Tween } from '@tweenjs/tween.js';
import { uniqueId } from 'es-toolkit/compat';
import { $ } from 'platform/page';
import { MOUSE_IDENTIFIER, ScenePointerEvent } from 'platform/scene/scene-pointer-event';
import { startTween } from 'platform/tweens';
import { isPhone } from 'qv/data/device/form-factor';
import { OrlaniDataNode } from 'qv/data/orlani-data-node';
import type { Position } from 'qv/geom/point';
import type { GestureTapEvent } from 'qv/gestures/gesture-tap-event';
import { PkFieldType } from 'qv/pelisk/pk-field-type';
import { Styles } from 'qv/styles/styles';
import type { CellLegend } from 'qv/widgets/stravel/grid/cell-legend';
import type { ColumnFocus } from 'qv/widgets/stravel/grid/column-focus';
import { type Grid, loadedNode, type RowDetails } from 'qv/widgets/stravel/grid/grid';
import type { FocalNode } from 'qv/widgets/stravel/grid/grid-loader';
import type { SidePanel } from 'qv/widgets/stravel/grid/side-panel';
import { StravelSizes } from 'qv/widgets/stravel/pixi/stravel-sizes';
import { StravelTextBox } from 'qv/widgets/stravel/pixi/stravel-text-box';
import { type LevelDirection, StravelScrollView } from 'qv/widgets/stravel/stravel-scroll-view';

/** What the gestures act on. A hierarchical grid has a panel, and a flat one a column focus. */
export interface GestureTargets {
  grid: Grid;
  legend: CellLegend;
  panel?: SidePanel;
  focus?: ColumnFocus;
  changeLevel(level: number, around: FocalNode | undefined): void;
}

/** The types of the headers, and of the cells, whose double tap shows their column as bars. */
const BAR_HEADER_TYPES: readonly unknown[] = [PkFieldType.NUMBER, PkFieldType.DOUBLE];
const BAR_CELL_TYPES = [...BAR_HEADER_TYPES, PkFieldType.CURRENCY];

/** What taps, double taps and pinches mean in each part of the grid. */
export class GridGestures {
  /** Grids share their canvas, and one may be destroyed after the next has begun to listen. */
  private readonly namespace = uniqueId('.stravelGrid');
  private _processingDoubleTab = false;
  private isKeyColumnExpanded = false;
  private keyColumnTween?: Tween<{ keyWidth: number }>;

  constructor(private readonly targets: GestureTargets) {
    const { grid } = targets;
    grid.scrollView.on(StravelScrollView.EVENT_TAP, (_event, gesture, count) => this.onTap(gesture, count));
    grid.scrollView.on(StravelScrollView.EVENT_LEVEL_CHANGE, (_event, direction, point) =>
      this.changeLevelAt(grid.fromPage(point), direction),
    );
    $(grid.options.renderer.view)
      .on(StravelTextBox.EVENT_TAP_IN_CELL + this.namespace, (_event, title: string, type?: string) =>
        this.onCellTap(title, type),
      )
      .on(
        StravelTextBox.EVENT_TAP_IN_HEADER + this.namespace,
        (_event, title: string, type: string | undefined, { global }: ScenePointerEvent) =>
          this.onHeaderTap(title, type, global),
      );
  }

  destroy(): void {
    this.keyColumnTween?.stop();
    $(this.targets.grid.options.renderer.view).off(this.namespace);
  }

  private onTap(gesture: GestureTapEvent, count: number): void {
    const { grid } = this.targets;
    const point = grid.fromPage({ x: (gesture.get_x() ?? 0) + scrollX, y: (gesture.get_y() ?? 0) + scrollY });
    const isInKeyColumn = point.x < grid.frame.keyWidth;
    if (isInKeyColumn && count === 1) this.changeLevelAt(point);
    else if (isInKeyColumn) this._expandColapseKeyColumnWithAnimation();
    else if (count === 1) this.handleViewClick(point);
    else this.handleDoubleTap(point);
  }

  private handleViewClick(point: Position): void {
    const { focus, legend } = this.targets;
    if (focus?.stravelNumericColumnsVisible) return;
    if (focus?.showsPopover) focus.hideNumericColumns();
    else if (isPhone() || !legend.openAt(point)) this.replay(point);
  }

  private handleDoubleTap(point: Position): void {
    const { focus, panel } = this.targets;
    if (focus?.stravelNumericColumnsVisible) {
      focus.hideNumericColumns();
      return;
    }
    this._processingDoubleTab = true;
    this.replay(point);
    this._processingDoubleTab = false;
    panel?.toggle(this.rowAt(point));
  }

  /** The scroll view lies over the canvas, so the text boxes hear of a tap only this way. */
  private replay(point: Position): void {
    const { options, columnHeaders, rows } = this.targets.grid;
    // The rows reach under the header band, and would take the taps on its blank parts.
    const pane = point.y < StravelSizes.HEADER_HEIGHT ? columnHeaders : rows;
    for (const type of ['mousedown', 'mouseup'] as const) {
      options.renderer.interaction.dispatch(new ScenePointerEvent(type, MOUSE_IDENTIFIER, point), pane.displayObject);
    }
  }

  private onCellTap(title: string, fieldType: string | undefined): void {
    if (this._processingDoubleTab && BAR_CELL_TYPES.includes(fieldType)) this.targets.focus?.showNumericColumns(title);
  }

  private onHeaderTap(title: string, fieldType: string | undefined, { x, y }: Position): void {
    const { focus } = this.targets;
    // A cell without a record reports itself as a header.
    if (y >= StravelSizes.HEADER_HEIGHT) return;
    if (!this._processingDoubleTab) focus?.showPopover(title, x);
    else if (BAR_HEADER_TYPES.includes(fieldType)) focus?.showNumericColumns(title);
    else focus?.showPopover(title);
  }

  private rowAt({ y }: Position): RowDetails | null {
    const { grid } = this.targets;
    return grid.rowAt(grid._getRowsAttributesAtPoint(y)?.path[0] ?? -1);
  }

  /** Without a direction, a parent row makes its own level the current one, and any other row the next level. */
  private changeLevelAt(point: Position, direction?: LevelDirection): void {
    const { grid, changeLevel } = this.targets;
    const { currentLevel, levelsConfiguration } = grid.options.depthSource;
    const node = loadedNode(this.rowAt(point));
    const level = node && OrlaniDataNode.nodeDepthToLevel(node.depth ?? 1, levelsConfiguration);
    const isParent = level !== undefined && level < currentLevel;
    if (direction === StravelScrollView.LEVEL_UP) {
      // A row of the current level is about to go, and leaves its place to its parent.
      changeLevel(currentLevel - 1, node?.parent?.depth && !isParent ? node.parent : node);
    } else if (direction) changeLevel(currentLevel + 1, node);
    else if (node) changeLevel(isParent ? level : currentLevel + 1, node);
  }

  private _expandColapseKeyColumnWithAnimation(): void {
    const { grid } = this.targets;
    this.isKeyColumnExpanded = !this.isKeyColumnExpanded;
    const keyWidth = this.isKeyColumnExpanded ? StravelSizes.EXPANDED_LEFT_WIDTH : StravelSizes.LEFT_WIDTH;
    const tween = new Tween({ keyWidth: grid.frame.keyWidth }).to({ keyWidth }, Styles.TRANSITION_DURATION);
    tween.easing(Easing.Quintic.Out).onUpdate((step) => grid.arrange({ keyWidth: Math.round(step.keyWidth) }));
    this.keyColumnTween?.stop();
    this.keyColumnTween = startTween(tween);
  }
}
