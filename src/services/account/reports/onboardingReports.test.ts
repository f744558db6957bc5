import { afterEach, expect, it, vi } from "vitest";
import { finish } from "../../../../phone/testing/fakeTime";
import { signedInPhone } from "../../../../phone/testing/signedInPhone";

const load = async () => ({
  ...(await import("./onboardingAnalysisService")),
  ...(await import("./onboardingStepNames")),
  ...(await import("../survey/onboardingSurveyActions")),
  ...(await import("../survey/userSurveyService")),
});

afterEach(() => {
  vi.useRealTimers();
});

it("reports each step once and in order, also after a time without network", async () => {
  const { phone, server } = await signedInPhone();
  const { onboardingAnalysisService: service, ...app } = await phone.run("main", load);
  const { DictateIntro, DictateSample, TranslateIntro } = app.OnboardingStepViewedId;
  phone.settings.change({ online: false });
  const lost = [
    service.sendOnboardingStepViewed(DictateIntro),
    service.sendOnboardingStepViewed(DictateSample),
    service.sendOnboardingStepAction(DictateSample, app.OnboardingStepActionName.KeyboardShown),
  ];
  expect(await Promise.all(lost)).toEqual([false, false, false]);
  phone.settings.change({ online: true });
  expect(await service.sendOnboardingStepViewed(TranslateIntro)).toBe(true);
  const reports = server.control.log().flatMap(({ path, body }) => {
    const { data } = (body as { info?: { data?: Record<string, string> } }).info ?? {};
    return path === "/app/metrics_mp" && data?.step_id ? [[data.step_id, data.action]] : [];
  });
  expect(reports).toEqual([
    [DictateIntro, undefined],
    [DictateSample, undefined],
    [DictateSample, "02_keyboard_shown"],
    [TranslateIntro, undefined],
  ]);
});

it.each([
  [60 * 60_000, true],
  [61 * 60_000, false],
  [-60_000, true],
])("an account that is %d ms old is new: %s", async (age, isNew) => {
  const { phone } = await signedInPhone();
  const { getIsNewUser } = await phone.run("main", load);
  expect(getIsNewUser(new Date(Date.now() - age).toISOString())).toBe(isNew);
  expect([getIsNewUser(), getIsNewUser("yesterday")]).toEqual([false, false]);
});

it("sends the answers five times at most, and asks nobody again meanwhile", async () => {
  const { phone } = await signedInPhone();
  const { onboardingSurveyActions: survey, userSurveyService } = await phone.run("main", load);
  const times: number[] = [];
  vi.useFakeTimers({ now: 0 });
  vi.spyOn(userSurveyService, "submitOnboardingSurvey").mockImplementation(async () => {
    times.push(Date.now());
    return { success: false, message: "Not now." };
  });
  const answers = { how_did_you_hear_about_us: "other", which_option_best_describes_your_role: "" };
  await finish(survey.submitOnboardingSurvey(answers));
  await finish(new Promise((resolve) => setTimeout(resolve, 100_000)));
  expect(times).toEqual([0, 2000, 6000, 14_000, 30_000]);
  expect(await finish(survey.checkOnboardingSurveySubmitted())).toBe(true);
});
