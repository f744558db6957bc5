import { reportFailure } from "../../../foundation/errorReporting";
import { uuidV4 } from "../../../foundation/uuid";
import type { ColumnChanges, Columns } from "./columns";
import type { Database } from "./Database";
import type { Model, Row } from "./model";
import {
  countRows,
  deleteRows,
  type Query,
  selectRows,
  skip,
  sortBy,
  take,
  updateRows,
  where,
  whereIdIn,
} from "./query";

export interface PaginationOptions<Name extends string = string> {
  /** The page number, starting at 1. */
  page: number;
  pageSize: number;
  /**
   * Sorting requires both `sortKey` and `sortOrder`. Any `sortOrder` other than "asc" means
   * descending.
   */
  sortKey?: Name;
  sortOrder?: string;
  query?: Query<Name>;
  /** If set, only these columns and the ID are loaded. */
  columnNames?: readonly Name[];
}

export interface PaginationResult<Item> {
  data: Item[];
  totalCount: number;
  totalPage: number;
  page: number;
  pageSize: number;
}

type ColumnName<TableColumns extends Columns> = (keyof TableColumns & string) | "id";

/** Creates, reads, updates and deletes the rows of one table. */
export class BaseRepository<TableColumns extends Columns, Item extends Row> {
  constructor(
    readonly db: Database,
    readonly model: Model<TableColumns, Item>,
  ) {}

  async create(values: ColumnChanges<TableColumns>): Promise<Item> {
    const raw = { ...this.model.toRaw(values), id: uuidV4() };
    // Omit null values, so that the table's default values apply.
    const entries = Object.entries(raw).filter(([, value]) => value !== null);
    const names = entries.map(([name]) => name).join(", ");
    await this.db.write([
      `INSERT INTO ${this.model.table} (${names}) VALUES (${entries.map(() => "?").join(", ")})`,
      entries.map(([, value]) => value),
    ]);
    return new this.model(raw);
  }

  async updateById(id: string, changes: ColumnChanges<TableColumns>): Promise<Item | null> {
    const [row = null] = await this.updateByQuery([where("id", "=", id)], changes);
    return row;
  }

  async updateByQuery(
    query: Query<ColumnName<TableColumns>>,
    changes: ColumnChanges<TableColumns>,
  ): Promise<Item[]> {
    const raw = this.model.toRaw(changes);
    if (Object.keys(raw).length === 0) return this.getByQuery(query);
    const matchingRows = await this.db.select(selectRows(this.model, query, []));
    if (matchingRows.length === 0) return [];
    // The native module runs these calls in order. Reading after writing also returns the changes
    // of simultaneous updates.
    const [, rows] = await Promise.all([
      // Repeat the conditions, because the other app (keyboard or main app) may have changed the
      // rows since they were read.
      this.db.write(updateRows(this.model, [...query, whereIdIn(matchingRows)], raw)),
      this.getByQuery([whereIdIn(matchingRows)]),
    ]);
    return rows;
  }

  async getById(id: string): Promise<Item | null> {
    try {
      const [row = null] = await this.getByQuery([where("id", "=", id)]);
      return row;
    } catch (error) {
      reportFailure("[BaseRepository]", error);
      return null;
    }
  }

  /**
   * Returns the matching rows. If `columnNames` is given, only these columns and the ID are loaded.
   * Use this to save memory when loading many rows.
   */
  async getByQuery(
    query: Query<ColumnName<TableColumns>>,
    columnNames?: readonly ColumnName<TableColumns>[],
  ): Promise<Item[]> {
    const rows = await this.db.select(selectRows(this.model, query, columnNames));
    return rows.map((row) => new this.model(row));
  }

  getAll(): Promise<Item[]> {
    return this.getByQuery([]);
  }

  async getPagination(
    options: PaginationOptions<ColumnName<TableColumns>>,
  ): Promise<PaginationResult<Item>> {
    const { page, pageSize, sortKey, sortOrder, query = [], columnNames } = options;
    const sortedQuery =
      sortKey && sortOrder
        ? [...query, sortBy(sortKey, sortOrder === "asc" ? "ASC" : "DESC")]
        : query;
    const [[countRow], data] = await Promise.all([
      this.db.select(countRows(this.model, query)),
      this.getByQuery([...sortedQuery, take(pageSize), skip((page - 1) * pageSize)], columnNames),
    ]);
    const totalCount = Number(countRow?.count);
    return { data, totalCount, totalPage: Math.ceil(totalCount / pageSize), page, pageSize };
  }

  async deleteById(id: string): Promise<Item | null> {
    const [row = null] = await this.deleteByQuery([where("id", "=", id)]);
    return row;
  }

  /** Deletes the matching rows and returns their last values. */
  async deleteByQuery(
    query: Query<ColumnName<TableColumns>>,
    columnNames?: readonly ColumnName<TableColumns>[],
  ): Promise<Item[]> {
    const rows = await this.getByQuery(query, columnNames);
    if (rows.length === 0) return [];
    await this.db.write(deleteRows(this.model, [whereIdIn(rows)]));
    return rows;
  }

  async deleteAll(): Promise<boolean> {
    try {
      await this.db.write(deleteRows(this.model, []));
      return true;
    } catch (error) {
      reportFailure("[BaseRepository]", error);
      return false;
    }
  }
}
