/**
 * "blocked" means that the user has refused permanently. Only the system settings can change that.
 */
export type PermissionResult = "granted" | "denied" | "blocked" | "unavailable";
