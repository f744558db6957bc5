import { createContext, useContext } from "react";

export type ButtonVariant = "solid" | "outline" | "link";
export type ButtonAction = "primary" | "secondary" | "positive" | "negative" | "default";
export type ButtonSize = "xs" | "sm" | "md" | "lg" | "xl";

export interface ButtonAppearance {
  variant: ButtonVariant;
  action: ButtonAction;
  size: ButtonSize;
}

const ButtonAppearanceContext = createContext<ButtonAppearance>({
  variant: "solid",
  action: "primary",
  size: "md",
});

/** Passes a button's appearance to the text and icons inside it. */
export const ButtonAppearanceProvider = ButtonAppearanceContext.Provider;
export const useButtonAppearance = () => useContext(ButtonAppearanceContext);

export const BUTTON_FILL_CLASSES: Record<ButtonAction, string> = {
  primary: "bg-primary-main",
  secondary: "bg-secondary-500",
  positive: "bg-success-500",
  negative: "bg-error-500",
  default: "bg-transparent",
};

export const BUTTON_BORDER_CLASSES: Record<ButtonAction, string> = {
  primary: "border-primary-300",
  secondary: "border-secondary-300",
  positive: "border-success-300",
  negative: "border-error-300",
  default: "border-transparent",
};

export const BUTTON_SIZES: Record<ButtonSize, { container: string; text: string; icon: number }> = {
  xs: { container: "h-8 px-3.5", text: "text-xs", icon: 14 },
  sm: { container: "h-9 px-4", text: "text-sm", icon: 16 },
  md: { container: "h-10 px-5", text: "text-base", icon: 18 },
  lg: { container: "h-11 px-6", text: "text-lg", icon: 18 },
  xl: { container: "h-12 px-7", text: "text-xl", icon: 20 },
};

type ButtonColorClasses = Record<ButtonAction, Record<ButtonVariant, string>>;

export const BUTTON_TEXT_COLORS: ButtonColorClasses = {
  primary: { solid: "text-typography-0", outline: "text-primary-500", link: "text-primary-600" },
  secondary: {
    solid: "text-typography-800",
    outline: "text-typography-500",
    link: "text-typography-500",
  },
  positive: { solid: "text-typography-0", outline: "text-primary-500", link: "text-success-600" },
  negative: { solid: "text-typography-0", outline: "text-primary-500", link: "text-error-600" },
  default: { solid: "text-typography-0", outline: "text-typography-0", link: "text-typography-0" },
};

export const BUTTON_ICON_COLORS: ButtonColorClasses = {
  primary: { solid: "text-typography-0", outline: "text-primary-600", link: "text-primary-600" },
  secondary: {
    solid: "text-typography-800",
    outline: "text-typography-500",
    link: "text-typography-500",
  },
  positive: { solid: "text-typography-0", outline: "text-success-600", link: "text-success-600" },
  negative: { solid: "text-typography-0", outline: "text-error-600", link: "text-error-600" },
  default: { solid: "text-typography-0", outline: "", link: "" },
};
