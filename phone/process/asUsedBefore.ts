import type { DataFolder } from "./DataFolder";

/** What both apps have stored on the phone of somebody who knows Talvoran. */
const VALUES = {
  appOnboardingState: { hasFinishKeyboardSwipeGuide: true, hasFinishKeyboardSettingsGuide: true },
};

/** Leaves alone what is there already. */
export function asUsedBefore(data: DataFolder): DataFolder {
  for (const [key, value] of Object.entries(VALUES)) {
    if (data.get("shared", key) === null) data.set("shared", key, value);
  }
  return data;
}
