/**
 * Colours of an element in each of its states. An empty string means that the state has no colour.
 */
export interface StateColors {
  main: string;
  hover: string;
  active: string;
  disable: string;
}

export interface RoleColors extends StateColors {
  primary: string;
  secondary: string;
  tertiary: string;
}

export interface ThemeColors {
  primary: StateColors;
  secondary: StateColors;
  tertiary: StateColors;
  error: StateColors;
  success: StateColors;
  warning: StateColors;
  info: StateColors;
  accent: StateColors;
  background: RoleColors;
  typography: RoleColors;
  border: RoleColors;
}

const emptyStateColors: StateColors = { main: "", hover: "", active: "", disable: "" };
const emptyRoleColors: RoleColors = {
  ...emptyStateColors,
  primary: "",
  secondary: "",
  tertiary: "",
};

export const lightColors: ThemeColors = {
  primary: {
    ...emptyStateColors,
    main: "rgba(29, 26, 26, 1)",
    hover: "rgba(60, 59, 59, 1)",
    active: "rgba(17, 17, 17, 1)",
    disable: "rgba(233, 232, 233, 1)",
  },
  secondary: { ...emptyStateColors, main: "rgba(17, 17, 17, 0.75)" },
  tertiary: { ...emptyStateColors, main: "rgba(17, 17, 17, 0.5)" },
  error: { ...emptyStateColors, main: "rgba(236, 15, 56, 1)" },
  success: { ...emptyStateColors, main: "rgba(0, 135, 112, 1)" },
  warning: { ...emptyStateColors, main: "rgba(234, 77, 0, 1)" },
  info: { ...emptyStateColors, main: "rgba(224, 159, 0, 1)" },
  accent: { ...emptyStateColors, main: "rgba(31, 93, 242, 1)" },
  background: {
    ...emptyRoleColors,
    main: "rgba(255, 255, 255, 1)",
    disable: "rgba(242, 241, 240, 0.35)",
    primary: "rgba(255, 255, 255, 1)",
    secondary: "rgba(255, 255, 255, 1)",
    tertiary: "rgba(255, 255, 255, 1)",
  },
  typography: {
    ...emptyRoleColors,
    main: "rgba(17, 17, 17, 1)",
    disable: "rgba(17, 17, 17, 0.25)",
    primary: "rgba(17, 17, 17, 1)",
    secondary: "rgba(17, 17, 17, 0.75)",
    tertiary: "rgba(17, 17, 17, 0.5)",
  },
  border: {
    ...emptyRoleColors,
    main: "rgba(119, 119, 119, 0.15)",
    disable: "rgba(119, 119, 119, 0.05)",
    primary: "rgba(119, 119, 119, 0.15)",
    secondary: "rgba(119, 119, 119, 0.07)",
    tertiary: "rgba(119, 119, 119, 0.05)",
  },
};

export const darkColors: ThemeColors = {
  primary: {
    ...emptyStateColors,
    main: "rgba(242, 241, 240, 1)",
    hover: "rgba(227, 226, 226, 1)",
    active: "rgba(199, 198, 198, 1)",
    disable: "rgba(60, 59, 59, 1)",
  },
  secondary: { ...emptyStateColors, main: "rgba(242, 241, 240, 0.75)" },
  tertiary: { ...emptyStateColors, main: "rgba(242, 241, 240, 0.55)" },
  error: { ...emptyStateColors, main: "rgba(255, 82, 92, 1)" },
  success: { ...emptyStateColors, main: "rgba(0, 149, 124, 1)" },
  warning: { ...emptyStateColors, main: "rgba(255, 91, 0, 1)" },
  info: { ...emptyStateColors, main: "rgba(224, 159, 0, 1)" },
  accent: { ...emptyStateColors, main: "rgba(31, 93, 242, 1)" },
  background: {
    ...emptyRoleColors,
    main: "rgba(36, 33, 33, 1)",
    primary: "rgba(36, 33, 33, 1)",
    secondary: "rgba(36, 33, 33, 1)",
    tertiary: "rgba(36, 33, 33, 1)",
  },
  typography: {
    ...emptyRoleColors,
    main: "rgba(242, 241, 240, 1)",
    disable: "rgba(242, 241, 240, 0.35)",
    primary: "rgba(242, 241, 240, 1)",
    secondary: "rgba(242, 241, 240, 0.75)",
    tertiary: "rgba(242, 241, 240, 0.55)",
  },
  border: {
    ...emptyRoleColors,
    main: "rgba(119, 119, 119, 0.25)",
    disable: "rgba(119, 119, 119, 0.05)",
    primary: "rgba(119, 119, 119, 0.25)",
    secondary: "rgba(119, 119, 119, 0.15)",
    tertiary: "rgba(119, 119, 119, 0.05)",
  },
};
