/** Deep links to screens of the main app. */
export const TALVORAN_SCHEME = {
  LOGIN: "talvoran://login",
  HOME: "talvoran://main/home",
  SPOTLIGHT_GUIDE: "talvoran://spotlight-guide",
  SWIPE_BACK: "talvoran://swipe-back",
  TRANSLATION_LANGUAGE: "talvoran://translation-language",
  KEYBOARD_SETTINGS: "talvoran://keyboard-settings",
} as const;
