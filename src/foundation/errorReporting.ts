import { isKeyboardApp } from "./appConstants";
import {
  type ErrorEvent,
  type ErrorLevel,
  ErrorReportingModule,
} from "./native/ErrorReportingModule";

/**
 * Reports an unexpected situation to the error-reporting service. The message must not contain user
 * data or text that the user has written.
 */
export function reportMessage(message: string, level: ErrorLevel = "info"): void {
  sendErrorEvent({ level, message });
}

/** Reports an unexpected error to the error-reporting service. Connection failures are left out. */
export function reportException(error: unknown, level: ErrorLevel = "error"): void {
  if (isNetworkFailure(error)) return;
  const { name, message, stack } = error instanceof Error ? error : new Error(String(error));
  sendErrorEvent({ level, message, exception: { type: name, value: message, stack } });
}

/**
 * Logs and reports an error that the calling code can't handle in any other way. Logging alone
 * isn't enough, because the console of a release build isn't visible.
 */
export function reportFailure(message: string, error: unknown): void {
  if (isNetworkFailure(error)) console.log(message, error);
  else console.error(message, error);
  reportException(error);
}

/** Starts reporting all errors and promise rejections that no code handles. */
export function startErrorReporting(): void {
  // `ErrorUtils` exists only in React Native, not in the simulator.
  if (typeof ErrorUtils === "undefined") return;
  const previousHandler = ErrorUtils.getGlobalHandler();
  ErrorUtils.setGlobalHandler((error: unknown, isFatal?: boolean) => {
    reportException(error, isFatal ? "fatal" : "error");
    previousHandler(error, isFatal);
  });
  // In development, React Native itself tracks unhandled rejections and displays them.
  if (__DEV__ || typeof HermesInternal === "undefined") return;
  const hermes: HermesEngine | null = HermesInternal;
  hermes?.enablePromiseRejectionTracker?.({
    allRejections: true,
    onUnhandled: (_id, reason) => reportException(reason),
  });
}

/** A member of Hermes that is missing in React Native's types. */
interface HermesEngine {
  enablePromiseRejectionTracker?(options: {
    /** Otherwise, Hermes tracks only rejections with certain errors, such as a TypeError. */
    allRejections: boolean;
    onUnhandled(id: number, reason: unknown): void;
  }): void;
}

function sendErrorEvent(event: Omit<ErrorEvent, "app" | "time">): void {
  const app = isKeyboardApp() ? "keyboard" : "main";
  ErrorReportingModule.send({ app, time: Date.now(), ...event }).catch(() => {});
}

/** A missing network connection isn't an error in the app. */
const isNetworkFailure = (error: unknown) =>
  error instanceof Error &&
  error.name === "TypeError" &&
  error.message.toLowerCase().includes("network request");
