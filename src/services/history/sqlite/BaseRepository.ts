import { reportFailure } from "../../../foundation/errorReporting";
import { uuidV4 } from "../../../foundation/uuid";
import type { Changes, Columns } from "./columns";
import type { Database } from "./Database";
import type { Model, Row } from "./model";
import {
  among,
  countRows,
  deleteRows,
  type Query,
  selectRows,
  skip,
  sortBy,
  take,
  updateRows,
  where,
} from "./query";

export interface PaginationOptions<Name extends string = string> {
  /** From 1. */
  page: number;
  pageSize: number;
  /** Both or neither; anything but "asc" sorts descending. */
  sortKey?: Name;
  sortOrder?: string;
  query?: Query<Name>;
  /** Reads only these columns, and the id. */
  names?: readonly Name[];
}

export interface PaginationResult<Item> {
  data: Item[];
  totalCount: number;
  totalPage: number;
  page: number;
  pageSize: number;
}

type Name<Of extends Columns> = (keyof Of & string) | "id";

/** Creates, reads, changes and removes the rows of one table. */
export class BaseRepository<Of extends Columns, Item extends Row> {
  constructor(
    readonly db: Database,
    readonly model: Model<Of, Item>,
  ) {}

  async create(values: Changes<Of>): Promise<Item> {
    const raw = { ...this.model.toRaw(values), id: uuidV4() };
    // A column without a value takes the table's own default.
    const given = Object.entries(raw).filter(([, value]) => value !== null);
    const names = given.map(([name]) => name).join(", ");
    await this.db.write([
      `INSERT INTO ${this.model.table} (${names}) VALUES (${given.map(() => "?").join(", ")})`,
      given.map(([, value]) => value),
    ]);
    return new this.model(raw);
  }

  async updateById(id: string, changes: Changes<Of>): Promise<Item | null> {
    const [row = null] = await this.updateByQuery([where("id", "=", id)], changes);
    return row;
  }

  async updateByQuery(query: Query<Name<Of>>, changes: Changes<Of>): Promise<Item[]> {
    const raw = this.model.toRaw(changes);
    if (Object.keys(raw).length === 0) return this.getByQuery(query);
    const found = await this.db.select(selectRows(this.model, query, []));
    if (found.length === 0) return [];
    // Read after the write: a change that ran beside this one must show as well.
    const [, rows] = await Promise.all([
      // With its conditions once more: the other app may have written since the look.
      this.db.write(updateRows(this.model, [...query, among(found)], raw)),
      this.getByQuery([among(found)]),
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

  /** With `names` the rows hold only these columns: of many rows, the texts would fill the memory. */
  async getByQuery(query: Query<Name<Of>>, names?: readonly Name<Of>[]): Promise<Item[]> {
    const rows = await this.db.select(selectRows(this.model, query, names));
    return rows.map((row) => new this.model(row));
  }

  getAll(): Promise<Item[]> {
    return this.getByQuery([]);
  }

  async getPagination(options: PaginationOptions<Name<Of>>): Promise<PaginationResult<Item>> {
    const { page, pageSize, sortKey, sortOrder, query = [], names } = options;
    const sorted =
      sortKey && sortOrder
        ? [...query, sortBy(sortKey, sortOrder === "asc" ? "ASC" : "DESC")]
        : query;
    const [[counted], data] = await Promise.all([
      this.db.select(countRows(this.model, query)),
      this.getByQuery([...sorted, take(pageSize), skip((page - 1) * pageSize)], names),
    ]);
    const totalCount = Number(counted?.count);
    return { data, totalCount, totalPage: Math.ceil(totalCount / pageSize), page, pageSize };
  }

  async deleteById(id: string): Promise<Item | null> {
    const [row = null] = await this.deleteByQuery([where("id", "=", id)]);
    return row;
  }

  /** The removed rows can still be read. */
  async deleteByQuery(query: Query<Name<Of>>, names?: readonly Name<Of>[]): Promise<Item[]> {
    const rows = await this.getByQuery(query, names);
    if (rows.length === 0) return [];
    await this.db.write(deleteRows(this.model, [among(rows)]));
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
