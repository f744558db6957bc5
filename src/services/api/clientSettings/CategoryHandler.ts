import type {
  CategoryData,
  CategorySnapshot,
} from "../../../foundation/native/stored/ClientSettings";

export type PushResult =
  | { type: "stored"; updatedAt: number; data: CategoryData }
  /** The server's settings have changed since the edit began. */
  | { type: "conflict"; updatedAt: number; data: CategoryData }
  | { type: "failed" };

/** What the settings of one category mean; the one who owns them registers it. */
export interface CategoryHandler {
  push(localUpdatedAt: number, intendedData: CategoryData): Promise<PushResult>;
  /** Makes the edit again that leads from `baseData` to `intended`, on top of the server's data. */
  rebase(edit: {
    baseData: CategoryData;
    intended: CategoryData;
    serverData: CategoryData;
  }): CategoryData;
  /** May complete what the server has. */
  hydrate(snapshot: CategorySnapshot): Promise<CategorySnapshot>;
}
