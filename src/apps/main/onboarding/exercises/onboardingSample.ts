import { useEffect, useMemo } from "react";
import * as v from "valibot";
import { create } from "zustand";
import { reportFailure } from "../../../../foundation/errorReporting";
import type { OnboardingSampleConfig } from "../../../../foundation/native/stored/OnboardingSampleConfig";
import { PLATFORM } from "../../../../foundation/platformConstants";
import { localStorageService } from "../../../../foundation/storage/localStorageService";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { t, useTranslation } from "../../../../i18n/i18n";
import { ONBOARDING_SAMPLE_NAMES } from "../../../../keyboard-engine/onboardingSteps";
import { aesJsonDecrypt } from "../../../../services/api/aesJson";
import { requestService } from "../../../../services/api/requestService";
import {
  createResponseSchema,
  dropInvalidEntries,
  optionalOrNull,
} from "../../../../services/api/responseSchemas";

/** Keys of the sample texts, both in the translations and in the texts from the server. */
export enum OnboardingSampleKeyEnum {
  DICTATE = "onboarding__dictate_step__sample_text",
  EDIT_SELECTED = "onboarding__edit_selected_step__sample_text",
  TRANSLATE = "onboarding__translate_step__sample_text",
}

const { recipient, sender } = ONBOARDING_SAMPLE_NAMES;

export const ONBOARDING_SAMPLE_DEFAULTS: Record<OnboardingSampleKeyEnum, string> = {
  [OnboardingSampleKeyEnum.DICTATE]: `Hi ${recipient}, here's my shopping list, bananas, oat milk, white chocolate... oh, actually, dark chocolate. Thanks, ${sender}.`,
  [OnboardingSampleKeyEnum.EDIT_SELECTED]: "Add coffee to the shopping list",
  [OnboardingSampleKeyEnum.TRANSLATE]: "I'll be there in about 10 minutes.",
};

const ONBOARDING_SAMPLE_STORAGE_KEY = "onboarding-sample";
const EncryptedResponseSchema = createResponseSchema(
  v.looseObject({ data: optionalOrNull(v.string()) }),
);
const SampleConfigSchema = dropInvalidEntries(
  v.record(v.string(), dropInvalidEntries(v.record(v.string(), v.string()))),
);

/**
 * Provides the sample texts for the exercises. The server can change them without an app update.
 */
export class OnboardingSampleService {
  loadConfig(): Promise<OnboardingSampleConfig | null> {
    return localStorageService.getItem(ONBOARDING_SAMPLE_STORAGE_KEY);
  }

  async saveConfig(config: OnboardingSampleConfig): Promise<void> {
    await localStorageService.setItem(ONBOARDING_SAMPLE_STORAGE_KEY, config);
  }

  /**
   * Downloads and stores the sample texts from the server. If that fails or the server sends none,
   * returns null and keeps the stored texts.
   */
  async refreshConfig(): Promise<OnboardingSampleConfig | null> {
    try {
      const response = await requestService.fetch(
        "/app/get_onboarding_copy_config",
        { method: "POST", params: { platform: PLATFORM } },
        EncryptedResponseSchema,
      );
      if (!response.success || !response.data.data.data) return null;
      const config = v.parse(SampleConfigSchema, aesJsonDecrypt(response.data.data.data));
      await this.saveConfig(config);
      return config;
    } catch (error) {
      reportFailure("[OnboardingSample] refreshConfig failed", error);
      return null;
    }
  }

  getSampleText(
    key: OnboardingSampleKeyEnum,
    language: string,
    config?: OnboardingSampleConfig | null,
  ): string | undefined {
    const languageTags = [
      language,
      language.replaceAll("-", "_"),
      language.replaceAll("_", "-"),
      "en",
    ];
    const serverText = languageTags.map((tag) => config?.[tag]?.[key]).find(Boolean);
    if (serverText) return serverText;
    const translatedText = t(key);
    return translatedText && translatedText !== key
      ? translatedText
      : ONBOARDING_SAMPLE_DEFAULTS[key];
  }
}

export const onboardingSampleService = new OnboardingSampleService();

export const useOnboardingSampleState = create<OnboardingSampleConfig>()(() => ({}));

export const onboardingSampleActions = {
  async loadOnboardingSample(): Promise<OnboardingSampleConfig | null> {
    const config = await onboardingSampleService.loadConfig();
    useOnboardingSampleState.setState(config ?? {}, true);
    return config;
  },

  async refreshOnboardingSample(): Promise<OnboardingSampleConfig | null> {
    const config = await onboardingSampleService.refreshConfig();
    if (config && Object.keys(config).length > 0) useOnboardingSampleState.setState(config, true);
    return config;
  },
};

/**
 * Returns the sample text of an exercise. Doesn't switch to a new text from the server while the
 * exercise is open, because the user may be reading the current one.
 */
export function useOnboardingSampleText(key: OnboardingSampleKeyEnum): string | undefined {
  const { i18n } = useTranslation();
  const { language } = i18n;
  return useMemo(
    () => onboardingSampleService.getSampleText(key, language, useOnboardingSampleState.getState()),
    [key, language],
  );
}

export function useInitOnboardingSample(): void {
  useEffect(() => fireAndForget(onboardingSampleActions.loadOnboardingSample()), []);
}
