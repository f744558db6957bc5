import { convertHexToString } from "../../../foundation/appConstants";
import { TALVORAN_SUPPORT_EMAIL } from "../../../foundation/configConstants";
import { ERROR_MESSAGES, TalvoranErrorCodeEnum } from "../../../foundation/errorMessages";
import { CLOCK_REJECTION_CODE, CLOCK_REJECTION_FIELD } from "../../../foundation/protocol";
import { t } from "../../../i18n/i18n";
import { getTalvoranAPIMessage, getTalvoranErrorMessage } from "../apiMessages";
import type { ApiReplyEnvelope, ResponseMiddleware } from "../apiTypes";
import { isUnreachable } from "../isUnreachable";
import { networkInfoService } from "../networkInfoService";
import { envelopeOf } from "../replies";
import { securityService } from "../securityService";

const TOKEN_LIMIT = `Your input has reached the model's token limit. If you believe this is an error, please contact us at ${TALVORAN_SUPPORT_EMAIL}`;

/** Decides whether a call has succeeded, and gives a failed one the text to show. */
export function talvoranResponseErrorMiddleware(): ResponseMiddleware {
  const middleware: ResponseMiddleware = async (result) => {
    const { response } = result;
    if (response && !response.ok) {
      result.success = false;
      // Without a body that says more, the failure is still one.
      result.data ||= await response.json().catch(() => ({}));
      result.error ||= envelopeOf(result.data).error || result.data;
    }
    // A request that never left the phone already says why.
    if (!result.options.url) return result;

    const date = Date.parse(response?.headers.get("Date") ?? "");
    const body = envelopeOf(result.data);
    // A hotel's page to sign in on has a date as well.
    if (date && body.status) securityService.updateServerTime(date);
    if (response?.status === 418 && date) await followServerClock(date, body);
    if (body.status && body.status !== "OK") result.success = false;
    if (response?.status === 413) result.message = TOKEN_LIMIT;
    else if (!result.success && result.data) result.message = messageOfReply(body);
    else if (!result.success) result.message = messageOfError(result.error);
    return result;
  };
  middleware.displayName = "TalvoranResponseErrorMiddleware";
  return middleware;
}

/** The server refuses signatures of another time than its own, and tells that. */
async function followServerClock(serverTime: number, body: ApiReplyEnvelope): Promise<void> {
  const field = convertHexToString(CLOCK_REJECTION_FIELD);
  const code = convertHexToString(CLOCK_REJECTION_CODE);
  const isClock = [body.data, body.detail].some(
    (part) => String((part as Record<string, unknown> | undefined)?.[field]) === code,
  );
  if (isClock) await securityService.setAPIFetchTimeDiffByServerTime(serverTime);
}

/** Some send this along with whatever happens. */
const NOT_OF_A_FAILURE = /^(ok|success)$/i;

function messageOfReply(body: ApiReplyEnvelope): string {
  const text = getTalvoranAPIMessage(body);
  return text && !NOT_OF_A_FAILURE.test(text)
    ? text
    : getTalvoranErrorMessage(TalvoranErrorCodeEnum.FETCH_DATA_ERROR);
}

function messageOfError(error: unknown): string {
  const { name, message } = error instanceof Error ? error : { name: "", message: "" };
  switch (name) {
    case "AbortError":
      return "manual aborted request.";
    case "TimeoutError":
      return t(ERROR_MESSAGES.POOR_INTERNET_CONNECTED);
    case "SSEError":
      return (
        message ||
        getTalvoranErrorMessage(
          TalvoranErrorCodeEnum.FETCH_DATA_ERROR,
          t(ERROR_MESSAGES.SOMETHING_WENT_WRONG),
        )
      );
    case "TypeError":
      return networkMessageOf(message);
    default:
      return getTalvoranErrorMessage(TalvoranErrorCodeEnum.FETCH_OTHER_ERROR);
  }
}

function networkMessageOf(message: string): string {
  if (!networkInfoService.isNetworkConnected) return t(ERROR_MESSAGES.NO_INTERNET_CONNECTION);
  if (message && !isUnreachable(message)) {
    return message.includes("timeout") ? t(ERROR_MESSAGES.POOR_INTERNET_CONNECTED) : message;
  }
  return getTalvoranErrorMessage(TalvoranErrorCodeEnum.FETCH_OTHER_ERROR);
}
