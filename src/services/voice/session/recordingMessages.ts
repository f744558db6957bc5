import {
  DEFAULT_CHUNK_DURATION,
  DEFAULT_MICROPHONE_ID,
  DEFAULT_MICROPHONE_NAME,
  DEFAULT_MICROPHONE_TYPE,
} from "../../../foundation/appConstants";
import type {
  AudioDeviceInfo,
  AudioRecordingStartResult,
  AudioRecordingStopResult,
} from "../../../foundation/native/QVAudioRecorderModule";
import type { KeyboardInputContext } from "../../../foundation/native/stored/KeyboardInputContext";
import type { VoiceRecorderStateRecord } from "../../../foundation/native/stored/VoiceRecorderStateRecord";
import { VoiceSessionModeEnum } from "../../../foundation/native/stored/voiceEnums";
import type { FinishedRecording } from "../../audio/microphoneRecorderService";
import type { AudioContextRecord } from "../audioContextRecord";
import type { WebSocketQueueItem } from "../socket/TalvoranWebSocketService";
import type {
  EndAudioMessage,
  ModeParameters,
  SetModeConfigMessage,
  VoiceMessageMode,
} from "../socket/voiceMessages";
import type { StartAudioMessage } from "../startAudioMessage";
import type { RecordingSetup } from "./recordingSetup";

const MESSAGE_MODES: Record<VoiceSessionModeEnum, VoiceMessageMode> = {
  [VoiceSessionModeEnum.TRANSCRIPT]: "transcript",
  [VoiceSessionModeEnum.COMMAND]: "ask_anything",
  [VoiceSessionModeEnum.TRANSLATION]: "translation",
};

export function createStartMessage(
  audioId: string,
  startResult: AudioRecordingStartResult,
  { settings, audioContext }: RecordingSetup,
): StartAudioMessage {
  const isOpus = settings.enableAudioChunkOpus;
  return {
    type: "start_audio",
    audio_id: audioId,
    audio_chunk_time: settings.audioChunkDuration,
    audio_sample_rate: settings.audioSampleRate,
    audio_metadata: {
      audio_duration: DEFAULT_CHUNK_DURATION,
      audio_bitrate: settings.audioBitRate,
      audio_channels: 1,
      audio_sample_rate: settings.audioSampleRate,
      audio_variable_bitrate: false,
      audio_bit_depth: 16,
      need_merge: true,
      audio_format: isOpus ? "ogg" : "wav",
      audio_codec: isOpus ? "opus" : "pcm",
    },
    audio_context: audioContext,
    device_id: startResult.device_id || DEFAULT_MICROPHONE_ID,
    device_name: startResult.device_name || DEFAULT_MICROPHONE_NAME,
    device_type: startResult.device_type || DEFAULT_MICROPHONE_TYPE,
    ...createOutputDeviceFields(startResult.output_device),
  };
}

export function createModeMessage(
  audioId: string,
  mode: VoiceSessionModeEnum,
  setup: RecordingSetup,
): SetModeConfigMessage {
  const parameters = createModeParameters(mode, setup);
  return {
    type: "set_mode_config",
    mode: MESSAGE_MODES[mode],
    audio_id: audioId,
    ...(parameters && { parameters }),
  };
}

function createModeParameters(
  mode: VoiceSessionModeEnum,
  { context, user }: RecordingSetup,
): ModeParameters | undefined {
  if (mode === VoiceSessionModeEnum.COMMAND) return { selected_text: context.selectedText };
  if (mode !== VoiceSessionModeEnum.TRANSLATION) return undefined;
  return { output_language: user?.translation_settings?.target_languages?.[0] ?? "" };
}

/**
 * Adds the selected text to queued messages, because it may still be unknown when the recording
 * starts.
 */
export function addContextToQueuedMessages(
  queue: WebSocketQueueItem[],
  audioId: string,
  context: KeyboardInputContext,
  audioContext: AudioContextRecord,
): void {
  const messages = queue.flatMap(({ sessionId, message }) =>
    sessionId === audioId && message ? [message] : [],
  );
  const startMessage = messages.find((message) => message.type === "start_audio");
  if (startMessage) startMessage.audio_context = audioContext;
  const modeMessage = messages.find((message) => message.type === "set_mode_config");
  if (modeMessage && context.voiceSessionMode === VoiceSessionModeEnum.COMMAND) {
    modeMessage.parameters = { selected_text: context.selectedText };
  }
}

export function createEndMessage(
  state: VoiceRecorderStateRecord,
  recording: FinishedRecording,
): EndAudioMessage {
  const now = Date.now();
  const { userOverTime = now } = state;
  return {
    type: "end_audio",
    audio_id: state.audioId ?? "",
    audio_time: recording.audio_time,
    diff: `${now - userOverTime}ms`,
    send_time: now,
    start_recording_time: state.startRecordingTime,
    stop_recording_time: recording.timestamp,
    user_over_time: userOverTime,
    ...createStartupLatencyFields(state, recording),
    ...createOutputDeviceFields(state.outputDevice),
  };
}

/**
 * Returns the latency from the tap on the voice button to the open microphone, and to the first
 * audio sample. Omits unknown values.
 */
export function createStartupLatencyFields(
  { userStartTime, startRecordingTime }: VoiceRecorderStateRecord,
  { firstAudioFrameReceivedTime, firstAudioFrameDurationMs }: Partial<AudioRecordingStopResult>,
) {
  if (!userStartTime) return {};
  // Missing values become NaN, so they fail the comparisons with 0 below and are omitted.
  const getLatencyMs = (time = Number.NaN, offsetMs = 0) =>
    Math.round(time - userStartTime - offsetMs);
  const streamConnectedMs = getLatencyMs(startRecordingTime);
  const firstSampleMs = getLatencyMs(
    firstAudioFrameReceivedTime,
    firstAudioFrameDurationMs ?? Number.NaN,
  );
  return {
    ...(streamConnectedMs > 0 && {
      record_pressed_to_audio_stream_connected_latency_ms: streamConnectedMs,
    }),
    ...(firstSampleMs > 0 && { record_pressed_to_first_audio_sample_latency_ms: firstSampleMs }),
  };
}

const createOutputDeviceFields = (device?: AudioDeviceInfo) =>
  device && {
    output_device_id: device.device_id,
    output_device_name: device.device_name,
    output_device_type: device.device_type,
  };
