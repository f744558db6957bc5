/** The steps of the onboarding, in the order in which new users see them. */
export enum OnboardingStepViewedId {
  PrivacyByDesign = "03_privacy_by_design",
  AllowMicrophoneAccess = "04_allow_microphone_access",
  SetupTalvoranKeyboard = "05_setup_talvoran_keyboard",
  AllowFullAccess = "06_allow_full_access",
  SwitchKeyboard = "07_switch_keyboard",
  DictateIntro = "08_dictate_intro",
  DictateSample = "09_dictate_sample",
  EditIntro = "10_edit_intro",
  EditSelectText = "11_edit_select_text",
  EditSample = "12_edit_sample",
  TranslateIntro = "13_translate_intro",
  TranslateTargetLanguage = "14_translate_target_language",
  TranslateSample = "15_translate_sample",
  FeatureOverview = "16_feature_overview",
  SurveySource = "22_survey_source",
  SurveyRole = "23_survey_role",
}

/** Events reported during the `DictateSample` step, where the user tries out dictation. */
export enum OnboardingStepActionName {
  SampleTextVisible = "01_sample_text_visible",
  KeyboardShown = "02_keyboard_shown",
  RecordingStarted = "03_recording_started",
  RecordingStartFailed = "04_recording_start_failed",
  TranscriptionStarted = "05_transcription_started",
  TranscriptionCompleted = "06_transcription_completed",
  TranscriptionFailed = "07_transcription_failed",
  TextInserted = "08_text_inserted",
  ContinueClicked = "09_continue_clicked",
  Exit = "exit",
}
