import { create } from "zustand";
import type {
  VoiceProcessModeEnum,
  VoiceRecorderStatusEnum,
} from "../../foundation/native/stored/voiceEnums";

/** Keeps the voice button busy while a long rewrite is written; empty otherwise. */
export interface TranscriptProcessState {
  recorderStatus?: VoiceRecorderStatusEnum;
  processMode?: VoiceProcessModeEnum;
}

export const useTranscriptProcessState = create<TranscriptProcessState>()(() => ({}));
