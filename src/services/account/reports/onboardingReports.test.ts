import { afterEach, expect, it, vi } from "vitest";
import { runTimersUntil } from "../../../../phone/testing/fakeTime";
import { openSignedInPhone } from "../../../../phone/testing/openSignedInPhone";

const load = async () => ({
  ...(await import("./onboardingAnalysisService")),
  ...(await import("./onboardingStepNames")),
  ...(await import("../survey/onboardingSurveyActions")),
  ...(await import("../survey/userSurveyService")),
  ...(await import("./metricsService")),
});

const ANSWERS = {
  how_did_you_hear_about_us: "other",
  which_option_best_describes_your_role: "writer",
};

afterEach(() => {
  vi.useRealTimers();
});

it("reports each onboarding step exactly once and in order, even if the device is temporarily offline", async () => {
  const { phone, server } = await openSignedInPhone();
  const { onboardingAnalysisService: service, ...app } = await phone.loadInApp("main", load);
  const { DictateIntro, DictateSample, TranslateIntro } = app.OnboardingStepViewedId;
  phone.settings.update({ online: false });
  const failedReports = [
    service.sendOnboardingStepViewed(DictateIntro),
    service.sendOnboardingStepViewed(DictateSample),
    service.sendOnboardingStepAction(DictateSample, app.OnboardingStepActionName.KeyboardShown),
  ];
  expect(await Promise.all(failedReports)).toEqual([false, false, false]);
  phone.settings.update({ online: true });
  expect(await service.sendOnboardingStepViewed(TranslateIntro)).toBe(true);
  const reports = server.control.getLog().flatMap(({ path, body }) => {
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
])("treats the owner of an account created %d ms ago as a new user: %s", async (age, isNew) => {
  const { phone } = await openSignedInPhone();
  const { getIsNewUser } = await phone.loadInApp("main", load);
  expect(getIsNewUser(new Date(Date.now() - age).toISOString())).toBe(isNew);
  expect([getIsNewUser(), getIsNewUser("yesterday")]).toEqual([false, false]);
});

it("sends the install attribution (which ad led to the installation) anonymously", async () => {
  const { phone, server } = await openSignedInPhone();
  const { metricsService } = await phone.loadInApp("main", load);
  expect(await metricsService.reportAttribution("first")).toBeNull();
  const captured = await metricsService.captureAttribution();
  expect(captured).toMatchObject({ os_platform: "android", adjust_network: expect.any(String) });
  await metricsService.reportAttribution("second");
  const reports = server.control.getLog().filter(({ path }) => path === "/app/metrics_mp");
  expect(reports.map(({ body }) => body)).toContainEqual({
    info: { event_key: "second", anonymous: true, data: captured },
  });
});

it.each([
  ["up to five times", 9, [0, 2000, 6000, 14_000, 30_000]],
  ["until the server accepts it", 1, [0, 2000]],
])("tries to submit the onboarding survey %s", async (_, failureCount, expected) => {
  const { phone } = await openSignedInPhone();
  const { onboardingSurveyActions: survey, userSurveyService } = await phone.loadInApp(
    "main",
    load,
  );
  const attemptTimes: number[] = [];
  vi.useFakeTimers({ now: 0 });
  vi.spyOn(userSurveyService, "submitOnboardingSurvey").mockImplementation(async () => {
    attemptTimes.push(Date.now());
    return attemptTimes.length > failureCount
      ? { success: true }
      : { success: false, message: "Not now." };
  });
  await runTimersUntil(survey.submitOnboardingSurvey(ANSWERS));
  await runTimersUntil(new Promise((resolve) => setTimeout(resolve, 100_000)));
  expect(attemptTimes).toEqual(expected);
  expect(await runTimersUntil(survey.checkOnboardingSurveySubmitted())).toBe(true);
});

it("doesn't show the onboarding survey to a user who has submitted it on another device", async () => {
  const { phone, server, auth } = await openSignedInPhone({ locales: ["de-AT"] });
  const { onboardingSurveyActions: survey, userSurveyService } = await phone.loadInApp(
    "main",
    load,
  );
  const refreshAndCheck = async () => {
    await survey.refreshOnboardingSurveySubmitted();
    return survey.checkOnboardingSurveySubmitted();
  };
  expect(await refreshAndCheck()).toBe(false);
  expect(await userSurveyService.submitOnboardingSurvey(ANSWERS)).toEqual({ success: true });
  expect(server.control.getLog().at(-1)?.body).toMatchObject({
    payload: ANSWERS,
    metadata: { event_source: "Android", locale: "de-AT" },
  });
  expect(await refreshAndCheck()).toBe(true);
  phone.settings.update({ online: false });
  server.accounts.deleteSurveys(auth.user_id);
  expect(await refreshAndCheck()).toBe(true);
  phone.settings.update({ online: true });
  expect(await refreshAndCheck()).toBe(false);
});
