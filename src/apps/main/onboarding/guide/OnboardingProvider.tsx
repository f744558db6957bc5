import { createContext, type ReactNode, useContext } from "react";
import {
  IS_ANDROID,
  IS_LARGE_SCREEN,
  IS_NARROW_SCREEN,
} from "../../../../foundation/platformConstants";
import { ThemeProvider } from "../../../../ui/theme/ThemeProvider";

/** Class names for the parts of an onboarding screen. They depend on the screen size. */
export interface OnboardingClassNames {
  titleTextClass?: string;
  descriptionTextClass?: string;
  headerContainerClass?: string;
  contentContainerClass?: string;
  phoneContainerClass?: string;
  footerContainerClass?: string;
}

const NARROW_SCREEN_CLASSES: OnboardingClassNames = {
  titleTextClass: "text-xl leading-xl",
  descriptionTextClass: "text-md leading-md",
  phoneContainerClass: "mx-3",
  footerContainerClass: "px-4 pt-4 pb-6",
};

const LARGE_SCREEN_CLASSES: OnboardingClassNames = {
  titleTextClass: "text-3xl leading-3xl",
  descriptionTextClass: "text-xl leading-[30px]",
  headerContainerClass: "p-8",
  contentContainerClass: "mx-8 px-0",
  phoneContainerClass: "mx-8",
  footerContainerClass: "px-8 py-6",
};

const STANDARD_SCREEN_CLASSES: OnboardingClassNames = {
  titleTextClass: "text-2xl leading-2xl",
  descriptionTextClass: "text-md leading-xl",
  phoneContainerClass: IS_ANDROID ? "mx-6" : "mx-8",
};

function getClassesForScreen(): OnboardingClassNames {
  if (IS_NARROW_SCREEN) return NARROW_SCREEN_CLASSES;
  return IS_LARGE_SCREEN ? LARGE_SCREEN_CLASSES : STANDARD_SCREEN_CLASSES;
}

const SCREEN_CLASSES = getClassesForScreen();

const OnboardingContext = createContext<OnboardingClassNames>({});

export const useOnboardingContext = () => useContext(OnboardingContext);

/**
 * Wraps an onboarding screen. Sets the light theme, and provides class names that match the screen
 * size.
 */
export function OnboardingProvider({ children }: { children: ReactNode }) {
  return (
    <ThemeProvider mode="light">
      <OnboardingContext value={SCREEN_CLASSES}>{children}</OnboardingContext>
    </ThemeProvider>
  );
}
