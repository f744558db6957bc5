import { isKeyboardApp } from "./appConstants";
import {
  type ErrorEvent,
  type ErrorLevel,
  ErrorReportingModule,
} from "./native/ErrorReportingModule";

/** Tells the makers what should not have happened. Never name a person's data or words in it. */
export function reportMessage(message: string, level: ErrorLevel = "info"): void {
  send({ level, message });
}

/** Tells the makers of what nobody expected. */
export function reportException(thrown: unknown, level: ErrorLevel = "error"): void {
  if (isNetworkFailure(thrown)) return;
  const { name, message, stack } = thrown instanceof Error ? thrown : new Error(String(thrown));
  send({ level, message, exception: { type: name, value: message, stack } });
}

/** For whoever can do no more than that: in a release, nobody sees the console. */
export function reportFailure(what: string, error: unknown): void {
  if (isNetworkFailure(error)) console.log(what, error);
  else console.error(what, error);
  reportException(error);
}

/** From now on also for what no code has caught. */
export function startErrorReporting(): void {
  // Only a phone's script engine has it.
  if (typeof ErrorUtils === "undefined") return;
  const showError = ErrorUtils.getGlobalHandler();
  ErrorUtils.setGlobalHandler((error: unknown, isFatal?: boolean) => {
    reportException(error, isFatal ? "fatal" : "error");
    showError(error, isFatal);
  });
  // React Native tracks unhandled rejections only in development, and shows them there.
  if (__DEV__ || typeof HermesInternal === "undefined") return;
  const engine: Engine | null = HermesInternal;
  engine?.enablePromiseRejectionTracker?.({
    allRejections: true,
    onUnhandled: (_id, reason) => reportException(reason),
  });
}

/** The part of Hermes that React Native's types leave out. */
interface Engine {
  enablePromiseRejectionTracker?(options: {
    /** Without this, only errors such as a TypeError are tracked. */
    allRejections: boolean;
    onUnhandled(id: number, reason: unknown): void;
  }): void;
}

function send(event: Omit<ErrorEvent, "app" | "time">): void {
  const app = isKeyboardApp() ? "keyboard" : "main";
  ErrorReportingModule.send({ app, time: Date.now(), ...event }).catch(() => {});
}

/** Being offline is no fault of the app's. */
const isNetworkFailure = (thrown: unknown) =>
  thrown instanceof Error &&
  thrown.name === "TypeError" &&
  thrown.message.toLowerCase().includes("network request");
