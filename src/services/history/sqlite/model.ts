import type { ColumnChanges, Columns, ColumnValues, RawValues } from "./columns";

/** An immutable snapshot of a row. It doesn't reflect later updates or deletions. */
export interface Row {
  readonly id: string;
  readonly raw: RawValues;
}

export interface Model<
  TableColumns extends Columns,
  Item extends Row = Row & ColumnValues<TableColumns>,
> {
  readonly table: string;
  readonly columns: TableColumns;
  /** Converts values for the database. Ignores the ID and properties that aren't columns. */
  toRaw(values: ColumnChanges<TableColumns>): RawValues;
  /** Creates a row object from raw values, without storing it in the database. */
  new (raw: RawValues): Item;
}

/** Creates a class for the rows of a table, with a getter for each column. */
export function createModel<TableColumns extends Columns>(
  table: string,
  columns: TableColumns,
): Model<TableColumns> {
  class TableRow implements Row {
    static readonly table = table;
    static readonly columns = columns;

    static toRaw(values: ColumnChanges<TableColumns>): RawValues {
      const raw: RawValues = {};
      for (const [name, value] of Object.entries(values)) {
        const column = columns[name];
        if (column)
          raw[name] = value === null || value === undefined ? null : column.toSqlValue(value);
      }
      return raw;
    }

    constructor(readonly raw: RawValues) {}

    get id(): string {
      return String(this.raw.id);
    }
  }
  for (const [name, column] of Object.entries(columns)) {
    Object.defineProperty(TableRow.prototype, name, {
      // Convert values lazily, because lists don't display the long values of most rows.
      get(this: TableRow) {
        const stored = this.raw[name] ?? null;
        return stored === null ? null : column.fromSqlValue(stored);
      },
    });
  }
  // TypeScript doesn't know the getters that the loop above defines.
  return TableRow as unknown as Model<TableColumns>;
}
