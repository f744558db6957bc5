import { isKeyboardApp } from "./appConstants";
import { type ErrorLevel, ErrorReportingModule } from "./native/ErrorReportingModule";

/** Tells the makers what should not have happened. Never name a person's data or words in it. */
export function reportMessage(message: string, level: ErrorLevel = "info"): void {
  const app = isKeyboardApp() ? "keyboard" : "main";
  ErrorReportingModule.send({ app, level, message, time: Date.now() }).catch(() => {});
}
