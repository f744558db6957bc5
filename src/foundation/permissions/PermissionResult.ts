/** "blocked": the person has refused for good, and only the system settings can change it. */
export type PermissionResult = "granted" | "denied" | "blocked" | "unavailable";
