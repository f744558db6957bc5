import { isKeyboardApp } from "./appConstants";
import {
  type ErrorEvent,
  type ErrorLevel,
  ErrorReportingModule,
} from "./native/ErrorReportingModule";

/**
 * Sends a message about an unexpected situation to the error-reporting service. The message must
 * not contain user data or text that the user has written.
 */
export function reportMessage(message: string, level: ErrorLevel = "info"): void {
  sendErrorEvent({ level, message });
}

/** Sends an unexpected error to the error-reporting service. Ignores connection failures. */
export function reportException(error: unknown, level: ErrorLevel = "error"): void {
  if (isNetworkFailure(error)) return;
  const { name, message, stack } = error instanceof Error ? error : new Error(String(error));
  sendErrorEvent({ level, message, exception: { type: name, value: message, stack } });
}

/**
 * Logs an error and sends it to the error-reporting service. Use this function for errors that
 * can't be handled in any other way. Logging alone isn't enough, because the console of a release
 * build isn't visible.
 */
export function reportFailure(message: string, error: unknown): void {
  if (isNetworkFailure(error)) console.log(message, error);
  else console.error(message, error);
  reportException(error);
}

/** Starts reporting all uncaught errors and unhandled promise rejections. */
export function startErrorReporting(): void {
  // `ErrorUtils` exists only in React Native, not in the simulator.
  if (typeof ErrorUtils === "undefined") return;
  const previousHandler = ErrorUtils.getGlobalHandler();
  ErrorUtils.setGlobalHandler((error: unknown, isFatal?: boolean) => {
    reportException(error, isFatal ? "fatal" : "error");
    previousHandler(error, isFatal);
  });
  // Not needed in development, where React Native itself displays unhandled rejections.
  if (__DEV__ || typeof HermesInternal === "undefined") return;
  const hermes: HermesEngine | null = HermesInternal;
  hermes?.enablePromiseRejectionTracker?.({
    allRejections: true,
    onUnhandled: (_id, reason) => reportException(reason),
  });
}

/** A Hermes function that React Native's types don't declare. */
interface HermesEngine {
  enablePromiseRejectionTracker?(options: {
    /**
     * Whether to track all rejections. If false, Hermes tracks only certain errors, such as a
     * TypeError.
     */
    allRejections: boolean;
    onUnhandled(id: number, reason: unknown): void;
  }): void;
}

function sendErrorEvent(event: Omit<ErrorEvent, "app" | "time">): void {
  const app = isKeyboardApp() ? "keyboard" : "main";
  ErrorReportingModule.send({ app, time: Date.now(), ...event }).catch(() => {});
}

/** Whether the error was caused by a missing network connection and not by a bug in the app. */
const isNetworkFailure = (error: unknown) =>
  error instanceof Error &&
  error.name === "TypeError" &&
  error.message.toLowerCase().includes("network request");
