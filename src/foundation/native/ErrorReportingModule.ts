import { type TurboModule, TurboModuleRegistry } from "react-native";

export type ErrorLevel = "info" | "warning" | "error" | "fatal";

/** Must not contain tokens, URLs with a query, or text that the user has written. */
export interface ErrorEvent {
  app: "main" | "keyboard";
  level: ErrorLevel;
  message: string;
  exception?: { type: string; value: string; stack?: string };
  time: number;
}

/** The native module itself contains the address of the error-reporting service. */
export interface ErrorReportingModuleSpec extends TurboModule {
  send(event: ErrorEvent): Promise<void>;
}

export const ErrorReportingModule =
  TurboModuleRegistry.getEnforcing<ErrorReportingModuleSpec>("ErrorReportingModule");
