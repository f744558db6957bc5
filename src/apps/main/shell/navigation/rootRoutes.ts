import { type StackNavigationOptions, TransitionSpecs } from "@react-navigation/stack";
import type { ComponentType } from "react";
import { Easing } from "react-native";
import { AboutPage } from "../../screens/about/AboutPage";
import { InitPage } from "../InitPage";
import { ComingMainPage } from "./ComingMainPage";
import { ComingPage } from "./ComingPage";
import type { RootRoute } from "./RootStackParams";

/** Slides over the page before it. */
const CARD: StackNavigationOptions = {
  animation: "slide_from_right",
  // The page beneath darkens: an edge with a shadow would be drawn anew for every picture.
  cardShadowEnabled: false,
};

/** Takes the whole screen's place. */
const FADE: StackNavigationOptions = { animation: "fade" };

/** The same, with no way back by a swipe. */
const GATE: StackNavigationOptions = { ...FADE, gestureEnabled: false };

/** Lies over the page before it, which stays in sight. */
const OVER: StackNavigationOptions = {
  presentation: "transparentModal",
  animation: "slide_from_bottom",
  transitionSpec: {
    open: TransitionSpecs.TransitionIOSSpec,
    close: { animation: "timing", config: { duration: 400, easing: Easing.in(Easing.ease) } },
  },
};

interface Route {
  // Each page knows its own parameters.
  // biome-ignore lint/suspicious/noExplicitAny: the table holds pages of every kind
  component: ComponentType<any>;
  options: StackNavigationOptions;
}

/** Every page that fills the screen. Whoever builds one puts it where `ComingPage` stands. */
export const rootRoutes: Record<RootRoute, Route> = {
  Init: { component: InitPage, options: FADE },
  NetworkAccess: { component: ComingPage, options: GATE },
  PermissionAccess: { component: ComingPage, options: GATE },
  UpgradeIntro: { component: ComingPage, options: GATE },
  Survey: { component: ComingPage, options: GATE },
  Onboarding: { component: ComingPage, options: GATE },
  SpotlightGuide: { component: ComingPage, options: FADE },
  SwipeBack: { component: ComingPage, options: GATE },
  JumpGuide: { component: ComingPage, options: GATE },
  Login: { component: ComingPage, options: GATE },
  Logout: { component: ComingPage, options: CARD },
  Main: { component: ComingMainPage, options: GATE },
  Feedback: { component: ComingPage, options: OVER },
  OutputLanguage: { component: ComingPage, options: CARD },
  Debug: { component: ComingPage, options: CARD },
  Settings: { component: ComingPage, options: CARD },
  About: { component: AboutPage, options: CARD },
  AccountSettings: { component: ComingPage, options: CARD },
  InterfaceLanguage: { component: ComingPage, options: CARD },
  TranslationLanguage: { component: ComingPage, options: CARD },
  KeyboardSettings: { component: ComingPage, options: CARD },
};
