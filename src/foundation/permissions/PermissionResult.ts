/**
 * "blocked" means that the user has refused permanently and can only change this in the system
 * settings.
 */
export type PermissionResult = "granted" | "denied" | "blocked" | "unavailable";
