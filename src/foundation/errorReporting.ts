import { isKeyboardApp } from "./appConstants";
import {
  type ErrorEvent,
  type ErrorLevel,
  ErrorReportingModule,
} from "./native/ErrorReportingModule";

/** Tells the makers what should not have happened. Never name a person's data or words in it. */
export function reportMessage(message: string, level: ErrorLevel = "info"): void {
  sendErrorEvent({ level, message });
}

/** Tells the makers of what nobody expected. */
export function reportException(error: unknown, level: ErrorLevel = "error"): void {
  if (isNetworkFailure(error)) return;
  const { name, message, stack } = error instanceof Error ? error : new Error(String(error));
  sendErrorEvent({ level, message, exception: { type: name, value: message, stack } });
}

/** For whoever can do no more than that: in a release, nobody sees the console. */
export function reportFailure(message: string, error: unknown): void {
  if (isNetworkFailure(error)) console.log(message, error);
  else console.error(message, error);
  reportException(error);
}

/** From now on also for what no code has caught. */
export function startErrorReporting(): void {
  // Only a phone's script engine has it.
  if (typeof ErrorUtils === "undefined") return;
  const previousHandler = ErrorUtils.getGlobalHandler();
  ErrorUtils.setGlobalHandler((error: unknown, isFatal?: boolean) => {
    reportException(error, isFatal ? "fatal" : "error");
    previousHandler(error, isFatal);
  });
  // React Native tracks unhandled rejections only in development, and shows them there.
  if (__DEV__ || typeof HermesInternal === "undefined") return;
  const hermes: HermesEngine | null = HermesInternal;
  hermes?.enablePromiseRejectionTracker?.({
    allRejections: true,
    onUnhandled: (_id, reason) => reportException(reason),
  });
}

/** The part of Hermes that React Native's types leave out. */
interface HermesEngine {
  enablePromiseRejectionTracker?(options: {
    /** Without this, only errors such as a TypeError are tracked. */
    allRejections: boolean;
    onUnhandled(id: number, reason: unknown): void;
  }): void;
}

function sendErrorEvent(event: Omit<ErrorEvent, "app" | "time">): void {
  const app = isKeyboardApp() ? "keyboard" : "main";
  ErrorReportingModule.send({ app, time: Date.now(), ...event }).catch(() => {});
}

/** Being offline is no fault of the app's. */
const isNetworkFailure = (error: unknown) =>
  error instanceof Error &&
  error.name === "TypeError" &&
  error.message.toLowerCase().includes("network request");
