import { ColumnsModel } from 'qv/veveravod/client/columns/columns-model';
import {
  type ColumnObject,
  headingOf,
  type StravelColumnsCollection,
} from 'qv/widgets/stravel/data/stravel-columns-collection';

/** The grid's columns as the Columns screen edits them. The fields of a table, or of a set of data bars, form a group. */
export function columnsModelOf({
  normalizedColumnObjects,
  visibleColumnObjects,
}: StravelColumnsCollection): ColumnsModel {
  const isVisible = (column: ColumnObject) => visibleColumnObjects.includes(column);
  const ids = new Set(normalizedColumnObjects.map(({ id }) => id));
  const columns = [...ids].map((id) => {
    const members = normalizedColumnObjects.filter((column) => column.id === id);
    const [object] = members;
    const entry = { title: object.title, isVisible: members.some(isVisible), object };
    if (members.length === 1 && !object.tableDetails) return { ...entry, position: 0 };
    const subcolumns = members.map((member) => ({
      title: headingOf(member),
      isVisible: isVisible(member),
      object: member,
    }));
    return { ...entry, title: object.tableDetails ? object.tableDetails.title : object.title, subcolumns };
  });
  return new ColumnsModel({ columns });
}
