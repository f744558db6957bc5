import { type TurboModule, TurboModuleRegistry } from "react-native";

export type ErrorLevel = "info" | "warning" | "error" | "fatal";

/** Never holds tokens, links with a query or what a person has written. */
export interface ErrorEvent {
  app: "main" | "keyboard";
  level: ErrorLevel;
  message: string;
  exception?: { type: string; value: string; stack?: string };
  time: number;
}

/** The module itself has the address of the error-reporting service. */
export interface ErrorReportingModuleSpec extends TurboModule {
  send(event: ErrorEvent): Promise<void>;
}

export const ErrorReportingModule =
  TurboModuleRegistry.getEnforcing<ErrorReportingModuleSpec>("ErrorReportingModule");
