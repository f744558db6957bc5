import * as v from "valibot";
import { capture } from "../../foundation/capture";
import { EventEmitter } from "../../foundation/EventEmitter";
import { ERROR_MESSAGES } from "../../foundation/errorMessages";
import { FormData } from "../../foundation/native/network";
import type { ImportantNotification } from "../../foundation/native/stored/ImportantNotification";
import type { VoiceErrorDetails } from "../../foundation/native/stored/VoiceRecorderStateRecord";
import {
  VoiceRecorderErrorTypeEnum,
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../foundation/native/stored/voiceEnums";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { withRetries } from "../../foundation/tasks/withRetries";
import { cleanMarkdownText } from "../../foundation/text/cleanMarkdownText";
import { parseImportantNotification } from "../../foundation/text/parseImportantNotification";
import { t } from "../../i18n/i18n";
import { getTalvoranAPIMessage } from "../api/apiMessages";
import { OptionalImportantNotificationSchema } from "../api/importantNotificationSchema";
import { isNetworkErrorMessage } from "../api/isNetworkErrorMessage";
import { networkInfoService } from "../api/networkInfoService";
import { type AudioFile, findAudioFile } from "../audio/files/findAudioFile";
import { debugFileService } from "../debugLog/debugFileService";
import { uploadRecording } from "./uploadRecording";
import type { VoiceHistoryModel, VoiceHistoryValues } from "./VoiceHistoryModel";
import { voiceHistoryService } from "./voiceHistoryService";

const { NETWORK_ERROR, WEBSOCKET_ERROR, UNKNOWN_ERROR } = VoiceRecorderErrorTypeEnum;

export interface VoiceRetryOptions {
  abortController?: AbortController;
  /** The audio files to upload. By default, the path in the history row is used. */
  wavFilePath?: string;
  oggFilePath?: string;
  /**
   * The recording's duration in seconds. By default, the duration in the history row is used, but
   * the row may not contain it yet if the recording has just ended.
   */
  duration?: number;
  /** Whether to save the result in the history row. The default is true. */
  updateHistory?: boolean;
  /** Can add fields to the upload's form data. Must return the form data to send. */
  buildFormData?(form: FormData): FormData;
}

export interface VoiceRetrySuccess {
  success: true;
  timestamp: number;
  status: VoiceRecorderStatusEnum.SUCCESS;
  debug?: unknown;
  audioId: string;
  sessionMode: VoiceSessionModeEnum | null;
  /** The transcript exactly as the server sent it. */
  refinedText: string;
}

export interface VoiceRetryFailure {
  success: false;
  timestamp: number;
  status: VoiceRecorderStatusEnum.ERROR;
  errorType: VoiceRecorderErrorTypeEnum;
  errorDetails: VoiceErrorDetails;
  audioId?: string;
  importantNotification?: ImportantNotification;
}

export type VoiceRetryResult = VoiceRetrySuccess | VoiceRetryFailure;

export interface VoiceRetryStart {
  timestamp: number;
  audioId: string | null;
  status: VoiceRecorderStatusEnum.PROCESSING;
}

export type VoiceRetryChange = VoiceRetryStart | VoiceRetryResult;

type UploadResult = Awaited<ReturnType<typeof uploadRecording>>;

/**
 * Uploads a stored recording to the server, either for a history row or for the active dictation.
 */
export class VoiceRetryService extends EventEmitter<{
  /** Emitted at the start of each attempt to upload a recording, and again with the result. */
  onRetryHistoryChange: [row: VoiceHistoryModel, change: VoiceRetryChange];
}> {
  /**
   * The abort controllers of uploads in progress, keyed by `audioId`. If the same recording is
   * uploaded twice, only the controller of the second upload is stored.
   */
  readonly abortControllers = new Map<string, AbortController>();

  buildSuccessResult(
    fields: Omit<VoiceRetrySuccess, "success" | "timestamp" | "status">,
  ): VoiceRetrySuccess {
    return {
      success: true,
      timestamp: Date.now(),
      status: VoiceRecorderStatusEnum.SUCCESS,
      ...fields,
    };
  }

  buildErrorResult(fields: Partial<VoiceRetryFailure> = {}): VoiceRetryFailure {
    return {
      success: false,
      timestamp: Date.now(),
      status: VoiceRecorderStatusEnum.ERROR,
      errorType: UNKNOWN_ERROR,
      errorDetails: { code: -1, message: t(ERROR_MESSAGES.SOMETHINGS_NOT_RIGHT) },
      ...fields,
    };
  }

  async retryByHistoryId(id: string, options?: VoiceRetryOptions): Promise<VoiceRetryResult> {
    return this.retryByHistoryItem(await voiceHistoryService.getHistoryById(id), options);
  }

  /**
   * Uploads the recording of a history row. Never rejects: errors are returned as a
   * `VoiceRetryFailure`.
   */
  readonly retryByHistoryItem = capture<
    VoiceRetryService,
    [item: VoiceHistoryModel | null, options?: VoiceRetryOptions],
    VoiceRetryResult
  >(
    (service, [item]) => {
      if (!item) return;
      const { id, audio_id: audioId } = item;
      const status = VoiceRecorderStatusEnum.PROCESSING;
      service.emit("onRetryHistoryChange", item, { timestamp: Date.now(), audioId, status });
      log("retryByHistoryItem start", { id, audioId });
    },
    (service, result, [item]) => {
      if (!item) return;
      service.emit("onRetryHistoryChange", item, result);
      // Never log the transcript, because it may be a password.
      log("retryByHistoryItem result", { ...result, refinedText: undefined, debug: undefined });
    },
  )(async function (item, options = {}) {
    const audioId = item?.audio_id ?? undefined;
    const createErrorResult = (errorType: VoiceRecorderErrorTypeEnum, text: string) =>
      this.buildErrorResult({ errorType, errorDetails: { code: -1, message: t(text) }, audioId });

    if (!item || !audioId || !item.audio_local_path) {
      return createErrorResult(UNKNOWN_ERROR, ERROR_MESSAGES.NO_AUDIO_FILE);
    }
    if (!networkInfoService.isNetworkConnected) {
      return createErrorResult(NETWORK_ERROR, ERROR_MESSAGES.NO_INTERNET_CONNECTION);
    }
    const { abortController = new AbortController(), updateHistory = true } = options;
    this.abortControllers.set(audioId, abortController);
    try {
      const { oggFilePath, wavFilePath } = options;
      const audioFile = await findAudioFile(oggFilePath || wavFilePath || item.audio_local_path);
      if (!audioFile) return createErrorResult(UNKNOWN_ERROR, ERROR_MESSAGES.NO_AUDIO_FILE);
      const duration = options.duration ?? item.duration;
      const form = createFormData(item, audioFile, duration);
      log("retryByHistoryItem fetch start", { audioId, ...audioFile });
      const response = await uploadRecording(
        options.buildFormData?.(form) ?? form,
        abortController.signal,
        duration ?? 0,
      );
      if (updateHistory) await saveUploadResult(item, response);
      if (!response.success) {
        const { success, data, message, error } = response;
        log("retryByHistoryItem fetch error", {
          success,
          data,
          message,
          error: normalizeError(error),
        });
        return this.buildErrorResult({ ...createFailureFields(response), audioId });
      }
      return this.buildSuccessResult({
        debug: response.data.debug,
        audioId,
        sessionMode: item.mode,
        refinedText: response.data.data.refine_text,
      });
    } catch (error) {
      log("retry error", normalizeError(error));
      return createErrorResult(UNKNOWN_ERROR, ERROR_MESSAGES.SOMETHINGS_NOT_RIGHT);
    } finally {
      if (this.abortControllers.get(audioId) === abortController) {
        this.abortControllers.delete(audioId);
      }
    }
  });

  async cancelByHistoryId(id: string): Promise<void> {
    const row = await voiceHistoryService.getHistoryById(id);
    if (row?.audio_id) await this.cancelByAudioId(row.audio_id);
  }

  async cancelByAudioId(audioId: string): Promise<void> {
    this.abortControllers.get(audioId)?.abort();
    this.abortControllers.delete(audioId);
  }
}

/** Adds an entry to the debug log. Only staff accounts have this log. */
function log(step: string, content: unknown): void {
  fireAndForget(debugFileService.saveLog({ type: `VoiceRetryService: ${step}`, content }));
}

function createFormData(
  item: VoiceHistoryModel,
  { path, kind: format }: AudioFile,
  duration: number | null,
): FormData {
  const form = new FormData();
  form.append("audio_id", item.audio_id ?? "");
  form.append("audio_file", {
    uri: `file://${path}`,
    name: `audio.${format}`,
    type: `audio/${format}`,
  });
  form.append("audio_context", JSON.stringify(item.audio_context ?? {}));
  form.append(
    "audio_metadata",
    JSON.stringify({
      ...item.audio_metadata,
      audio_codec: format === "ogg" ? "opus" : "pcm",
      audio_format: format,
      audio_duration: duration ?? undefined,
      need_merge: false,
    }),
  );
  form.append("send_time", String(Date.now()));
  form.append("is_retry", "true");
  const [mode, parameters] = getModeFields(item);
  if (mode) form.append("mode", mode);
  if (parameters) form.append("parameters", JSON.stringify(parameters));
  return form;
}

/** Returns the mode's name in the server's API, and the parameters for this mode. */
function getModeFields(item: VoiceHistoryModel): [mode?: string, parameters?: object] {
  switch (item.mode) {
    case VoiceSessionModeEnum.TRANSCRIPT:
      return ["transcript"];
    case VoiceSessionModeEnum.TRANSLATION:
      return ["translation", item.mode_meta ?? {}];
    case VoiceSessionModeEnum.COMMAND: {
      const { selected_text } = item.audio_context?.text_insertion_point?.cursor_state ?? {};
      return ["ask_anything", { selected_text, ...item.mode_meta }];
    }
    case null:
      return [];
  }
}

/**
 * Saves the result in the history row. Throws if the transcript can't be saved. The user then sees
 * an error and can retry, because the transcript isn't stored anywhere else.
 */
async function saveUploadResult(item: VoiceHistoryModel, response: UploadResult): Promise<void> {
  if (response.success) {
    const changes = getChangesAfterSuccessfulRetry(item, response);
    await withRetries(() => voiceHistoryService.updateHistoryById(item.id, changes));
  } else {
    fireAndForget(voiceHistoryService.updateHistoryById(item.id, { status: "error" }));
  }
}

function getChangesAfterSuccessfulRetry(
  item: VoiceHistoryModel,
  { data: { data, debug } }: UploadResult & { success: true },
): VoiceHistoryValues {
  const text = data.refine_text;
  const isMarkdown = item.mode === VoiceSessionModeEnum.COMMAND;
  return {
    status: "transcript",
    // Don't replace an existing transcript with an empty one.
    ...((text || !item.refined_text) && {
      refined_text: isMarkdown ? cleanMarkdownText(text) : text,
    }),
    ...(!item.debug_info && { debug_info: { debug } }),
  };
}

/** Returns the name and message of an `Error` or of the server's error object. */
function normalizeError(error: unknown): { name: string; message: string } {
  const { name = "", message = "" } = Object(error) as { name?: unknown; message?: unknown };
  return { name: String(name), message: String(message) };
}

/** Converts a failed upload to the error that the user sees. */
function createFailureFields({ data, error, message }: UploadResult): Partial<VoiceRetryFailure> {
  const { name, message: cause } = normalizeError(error);
  const createErrorFields = (errorType: VoiceRecorderErrorTypeEnum, text: string) => ({
    errorType,
    errorDetails: { code: -1, message: text },
  });

  if (name === "AbortError" || message.includes("aborted")) {
    return createErrorFields(NETWORK_ERROR, t(ERROR_MESSAGES.TRANSCRIPT_FAILED));
  }
  if (name === "TimeoutError" || cause.includes("timeout")) {
    return createErrorFields(NETWORK_ERROR, t(ERROR_MESSAGES.POOR_INTERNET_CONNECTED));
  }
  const importantNotification = parseNotification(data);
  const content = importantNotification && parseImportantNotification(importantNotification);
  if (content?.display) {
    const { title, description } = content.display;
    const text = [title, description].filter(Boolean).join("\n");
    return { ...createErrorFields(WEBSOCKET_ERROR, text), importantNotification };
  }
  if (getTalvoranAPIMessage(data)) return createErrorFields(WEBSOCKET_ERROR, message);
  const isServerUnreachable = name === "TypeError" && isNetworkErrorMessage(cause);
  if (isServerUnreachable || !networkInfoService.isNetworkConnected) {
    return createErrorFields(NETWORK_ERROR, t(ERROR_MESSAGES.POOR_INTERNET_CONNECTED));
  }
  return createErrorFields(
    UNKNOWN_ERROR,
    t(
      name === "TypeError" ? ERROR_MESSAGES.TRANSCRIPT_FAILED : ERROR_MESSAGES.SOMETHINGS_NOT_RIGHT,
    ),
  );
}

const ErrorResponseSchema = v.looseObject({
  important_notification: OptionalImportantNotificationSchema,
});

function parseNotification(body: unknown): ImportantNotification | undefined {
  const { success, output } = v.safeParse(ErrorResponseSchema, body);
  return success ? output.important_notification : undefined;
}

export const voiceRetryService = new VoiceRetryService();
