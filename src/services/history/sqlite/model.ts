import type { ColumnChanges, Columns, ColumnValues, RawValues } from "./columns";

/** A row as it was read. It never changes, and outlives its removal from the table. */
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
  /** Leaves out the id and whatever else is no column. */
  toRaw(values: ColumnChanges<TableColumns>): RawValues;
  /** Makes a row that is not in the table, and reads like one that is. */
  new (raw: RawValues): Item;
}

/** The class of a table's rows, with a property for each column. */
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
        if (column) raw[name] = value === null || value === undefined ? null : column.write(value);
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
      // Read when asked for: most rows of a list never show their long texts.
      get(this: TableRow) {
        const stored = this.raw[name] ?? null;
        return stored === null ? null : column.read(stored);
      },
    });
  }
  // The properties of the loop are known to no type.
  return TableRow as unknown as Model<TableColumns>;
}
