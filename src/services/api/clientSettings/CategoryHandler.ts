import type {
  CategoryData,
  CategorySnapshot,
} from "../../../foundation/native/stored/ClientSettings";

export type PushResult =
  | { type: "stored"; updatedAt: number; data: CategoryData }
  /** The server already has newer settings, which are in `data`. */
  | { type: "conflict"; updatedAt: number; data: CategoryData }
  | { type: "failed" };

/** Operations that differ between the categories of settings. */
export interface CategoryHandler {
  push(localUpdatedAt: number, intendedData: CategoryData): Promise<PushResult>;
  /**
   * Merges the user's edit into the server's current data. The edit is the difference between
   * `baseData` and `intended`.
   */
  rebase(edit: {
    baseData: CategoryData;
    intended: CategoryData;
    serverData: CategoryData;
  }): CategoryData;
  /** Fills in values that are missing in the server's settings. */
  hydrate(snapshot: CategorySnapshot): Promise<CategorySnapshot>;
}
