import { useEffect, useRef, useState } from "react";
import sourceBackground from "../../../../assets/images/onboarding_survey_question_1_background.png";
import roleBackground from "../../../../assets/images/onboarding_survey_question_2_background.png";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../../i18n/i18n";
import { onboardingAnalysisService } from "../../../../services/account/reports/onboardingAnalysisService";
import { OnboardingStepViewedId } from "../../../../services/account/reports/onboardingStepNames";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { FullScreenBackground } from "../guide/FullScreenBackground";
import { finishSurvey } from "./finishSurvey";
import { SurveyStep } from "./SurveyStep";
import { AnswerOptions1, AnswerOptions2, buildShuffledOptions } from "./surveyOptions";

/**
 * Survey at the end of the onboarding. It has two questions, and the main screen opens afterwards.
 */
export function SurveyPage() {
  const { t } = useTranslation();
  const [question, setQuestion] = useState<1 | 2>(1);
  const [source, setSource] = useState<string>();
  const [role, setRole] = useState<string>();
  const [sourceOptions] = useState(() => buildShuffledOptions(AnswerOptions1));
  const [roleOptions] = useState(() => buildShuffledOptions(AnswerOptions2));
  const isSubmitting = useRef(false);
  useEffect(() => {
    const { SurveySource, SurveyRole } = OnboardingStepViewedId;
    const viewedStepId = question === 1 ? SurveySource : SurveyRole;
    fireAndForget(onboardingAnalysisService.sendOnboardingStepViewed(viewedStepId));
  }, [question]);

  const submit = async () => {
    if (isSubmitting.current || !source || !role) return;
    isSubmitting.current = true;
    try {
      await finishSurvey({
        how_did_you_hear_about_us: source,
        which_option_best_describes_your_role: role,
      });
    } catch (error) {
      isSubmitting.current = false;
      throw error;
    }
  };
  return (
    <PageContainer className="bg-background-0">
      <FullScreenBackground source={question === 1 ? sourceBackground : roleBackground} />
      {question === 1 ? (
        <SurveyStep
          key="source"
          title={t("survey__question_1__title")}
          answerOptions={sourceOptions}
          value={source}
          onChange={setSource}
          onNext={() => setQuestion(2)}
        />
      ) : (
        <SurveyStep
          key="role"
          title={t("survey__question_2__title")}
          answerOptions={roleOptions}
          value={role}
          onChange={setRole}
          showBack
          onBack={() => setQuestion(1)}
          onNext={() => runWithErrorToast(submit())}
        />
      )}
    </PageContainer>
  );
}
