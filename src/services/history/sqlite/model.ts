import type { ColumnChanges, Columns, ColumnValues, RawValues } from "./columns";

/** A row as it was read. The object never changes, even if the row is updated or deleted. */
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
  /** Creates an object that behaves like a row of the table, but isn't stored. */
  new (raw: RawValues): Item;
}

/** Creates the class for a table's rows, with a property for each column. */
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
      // Convert the value only when it is needed, because most rows of a list never display their
      // long texts.
      get(this: TableRow) {
        const stored = this.raw[name] ?? null;
        return stored === null ? null : column.read(stored);
      },
    });
  }
  // TypeScript doesn't know the properties that the loop has defined.
  return TableRow as unknown as Model<TableColumns>;
}
