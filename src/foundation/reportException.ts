import { isKeyboardApp } from "./appConstants";
import { type ErrorLevel, ErrorReportingModule } from "./native/ErrorReportingModule";

/** Being offline is no fault of the app's. */
const isNetworkFailure = ({ name, message }: Error) =>
  name === "TypeError" && message.toLowerCase().includes("network request");

/** Tells the makers of what nobody expected. */
export function reportException(thrown: unknown, level: ErrorLevel = "error"): void {
  const error = thrown instanceof Error ? thrown : new Error(String(thrown));
  if (isNetworkFailure(error)) return;
  ErrorReportingModule.send({
    app: isKeyboardApp() ? "keyboard" : "main",
    level,
    message: error.message,
    exception: { type: error.name, value: error.message, stack: error.stack },
    time: Date.now(),
  }).catch(() => {});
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
}
