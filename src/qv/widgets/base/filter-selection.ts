import { isEqual } from 'es-toolkit';
import type { ReportId } from 'platform/engine-protocol/actions';
import type { LevelRecord } from 'platform/engine-protocol/configuration';
import type { NodeRecord, NodeReference } from 'platform/engine-protocol/data';
import { FrameRequest } from 'platform/frame-request';
import { NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { OrlaniData } from 'qv/data/orlani-data';
import { type FilterChange, FiltersViewController } from 'qv/veveravod/client/filters/filters-view-controller';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';

/** A member of the hierarchy: the engine's record, or as little as a bookmark's reference to it. */
export interface FilterNode {
  reference?: NodeReference;
  title?: string | number;
  depth?: number;
}

/** Where a member stands: the position and the title of it and of each ancestor, top level first. */
export interface FilterPlace {
  path: number[];
  labels: string[];
}

/** The open document, as the filter selection sees it. */
export interface FilterSource {
  readonly reportID: ReportId;
  readonly filters?: readonly NodeRecord[];
  readonly hierarchy: readonly LevelRecord[];
  readonly widgetMetadata: WidgetMetadata;
}

/** What a walk through the filter lists needs from whoever shows them. */
export interface FilterWalk {
  /** Pushes the list of the next level over the one whose row was tapped. */
  push(list: FiltersViewController, over: FiltersViewController): void;
  choose(node: NodeRecord, place: FilterPlace): void;
}

const nowhere = (): FilterPlace => ({ path: [], labels: [] });

/** The member whose data a view shows, its place in the hierarchy, and the lists that lead to another. */
export class FilterSelection {
  place = nowhere();

  private selected?: FilterNode | null;
  private readonly searchFrame = new FrameRequest(() => this.search());

  /** `onFound` is called whenever the place of the selected member has become known. */
  constructor(
    private readonly source: FilterSource,
    private readonly onFound: () => void,
  ) {}

  get node(): FilterNode | null | undefined {
    return this.selected;
  }

  /** The place is looked up on the next frame, for the member that is selected by then. */
  set node(node: FilterNode | null | undefined) {
    this.selected = node;
    if (node) this.searchFrame.request();
    else this.settle(nowhere());
  }

  /** The list of the top level. The selection stays as it is until a member of the last level is chosen. */
  firstList(walk: FilterWalk): FiltersViewController {
    return this.list(this.source.filters ?? [], nowhere(), walk);
  }

  private list(members: readonly NodeRecord[], above: FilterPlace, walk: FilterWalk): FiltersViewController {
    const level = above.path.length;
    const hasChildren = level + 1 < this.source.hierarchy.length;
    const isOnPath = isEqual(above.path, this.place.path.slice(0, level));
    const filters = members.map((member) => ({ title: this.labelOf(member, level) }));
    const selectedIndex = isOnPath ? (this.place.path[level] ?? 0) : undefined;
    const list = new FiltersViewController({ model: { filters, hasChildren, selectedIndex } });

    return list.on(FiltersViewController.EVENT_FILTER_CHANGE, (_event, { index }: FilterChange) => {
      const member = members[index];
      const place = { path: [...above.path, index], labels: [...above.labels, filters[index].title] };
      if (!hasChildren || member.count === 0) {
        walk.choose(member, place);
        return;
      }
      OrlaniData.children(this.source.reportID, member.reference).done((children) =>
        walk.push(this.list(children, place, walk), list),
      );
    });
  }

  private search(): void {
    const { selected } = this;
    if (!selected) return;
    const { filters } = this.source;
    const isBare = selected.depth === undefined;
    const index = filters?.findIndex(({ reference }) => reference.id === selected.reference?.id) ?? -1;

    if (isBare && !filters) this.settle(nowhere());
    else if (isBare && filters?.[index]) this.settle({ path: [index], labels: [this.labelOf(filters[index], 0)] });
    else this.climb(selected, selected, nowhere());
  }

  /** Asks for one member's position, and then for its parent's. */
  private climb(start: FilterNode, node: FilterNode, below: FilterPlace): void {
    OrlaniData.node(this.source.reportID, node.reference, [], ['index']).done(({ data: _none, ...record }) => {
      if (start.reference?.id !== this.selected?.reference?.id) return;
      Object.assign(node, record);
      const level = record.depth - 1;
      const place = {
        path: [record.index ?? 0, ...below.path],
        labels: [this.labelOf(record, level), ...below.labels],
      };
      if (level > 0 && record.parent) this.climb(start, record.parent, place);
      else this.settle(place);
    });
  }

  private settle(place: FilterPlace): void {
    this.place = place;
    this.onFound();
  }

  /** The members of number and date levels are titled with a number. */
  private labelOf({ title = '' }: FilterNode, level: number): string {
    if (typeof title === 'string') return title;
    const { hierarchy, widgetMetadata } = this.source;
    return NumberFormatter2.format(title, widgetMetadata.fieldFormats[hierarchy[level]?.id]);
  }
}
