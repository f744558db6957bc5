import { type TurboModule, TurboModuleRegistry } from "react-native";

export type ErrorLevel = "info" | "warning" | "error" | "fatal";

/**
 * An event for the error-reporting service. Must not contain tokens, URLs with a query string, or
 * text that the user has written.
 */
export interface ErrorEvent {
  app: "main" | "keyboard";
  level: ErrorLevel;
  message: string;
  exception?: { type: string; value: string; stack?: string };
  time: number;
}

/** Sends events to the error-reporting service. The native module knows the service's address. */
export interface ErrorReportingModuleSpec extends TurboModule {
  send(event: ErrorEvent): Promise<void>;
}

export const ErrorReportingModule =
  TurboModuleRegistry.getEnforcing<ErrorReportingModuleSpec>("ErrorReportingModule");
