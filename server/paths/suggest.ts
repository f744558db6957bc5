import type { Paths } from "../calls";

export const SUGGESTION_PATHS: Paths = {};
