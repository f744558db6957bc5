/**
 * Deep links to screens of the main app, each with the translation key of the screen's title. For
 * links that begin with "main/", it is the key of the tab's label.
 */
export const SCREEN_TITLE_KEYS_BY_LINK = new Map([
  ["main/home", "home__title"],
  ["main/history", "history__title"],
  ["main/dictionary", "dictionary__title"],
  ["main/account", "account__title"],
  ["settings", "settings__title"],
  ["about", "about__title"],
  ["account-settings", "account_settings__title"],
  ["interface-language", "interface_language__title"],
  ["translation-language", "translation_language__title"],
  ["output-language", "output_language__title"],
  ["keyboard-settings", "keyboard_settings__title"],
]);
