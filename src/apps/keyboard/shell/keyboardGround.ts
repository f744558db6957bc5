/** What lies under everything on the keyboard. */
export const KEYBOARD_GROUND = {
  light: "rgba(241, 241, 241, 1)",
  dark: "rgba(50, 50, 50, 1)",
};
