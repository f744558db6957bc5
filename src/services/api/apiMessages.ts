import {
  TALVORAN_ERROR_MESSAGES,
  type TalvoranErrorCodeEnum,
} from "../../foundation/errorMessages";

/** Returns the server's message for the user from a response body, or "" if there is none. */
export function getTalvoranAPIMessage(body: unknown): string {
  if (typeof body !== "object" || body === null) return "";
  const { message, detail, msg }: { message?: unknown; detail?: unknown; msg?: unknown } = body;
  const detailMessage = typeof detail === "object" && detail && "msg" in detail ? detail.msg : null;
  const text = message || detailMessage || detail || msg;
  return typeof text === "string" ? text : "";
}

export function getTalvoranErrorMessage(
  code: TalvoranErrorCodeEnum,
  text: string = TALVORAN_ERROR_MESSAGES.SOMETHING_WENT_WRONG,
): string {
  return `(${code}) ${text}`;
}
