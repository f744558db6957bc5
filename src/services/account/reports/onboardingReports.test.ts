import { afterEach, expect, it, vi } from "vitest";
import { runTimersUntil } from "../../../../phone/testing/fakeTime";
import { signedInPhone } from "../../../../phone/testing/signedInPhone";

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

it("tells what led to the installation, and not whom it is about", async () => {
  const { phone, server } = await signedInPhone();
  const { metricsService } = await phone.run("main", load);
  expect(await metricsService.reportAttribution("first")).toBeNull();
  const captured = await metricsService.captureAttribution();
  expect(captured).toMatchObject({ os_platform: "android", adjust_network: expect.any(String) });
  await metricsService.reportAttribution("second");
  const reports = server.control.log().filter(({ path }) => path === "/app/metrics_mp");
  expect(reports.map(({ body }) => body)).toContainEqual({
    info: { event_key: "second", anonymous: true, data: captured },
  });
});

it.each([
  ["five times at most", 9, [0, 2000, 6000, 14_000, 30_000]],
  ["until the server has them", 1, [0, 2000]],
])("sends the answers %s, and asks nobody again meanwhile", async (_, failures, expected) => {
  const { phone } = await signedInPhone();
  const { onboardingSurveyActions: survey, userSurveyService } = await phone.run("main", load);
  const times: number[] = [];
  vi.useFakeTimers({ now: 0 });
  vi.spyOn(userSurveyService, "submitOnboardingSurvey").mockImplementation(async () => {
    times.push(Date.now());
    return times.length > failures ? { success: true } : { success: false, message: "Not now." };
  });
  await runTimersUntil(survey.submitOnboardingSurvey(ANSWERS));
  await runTimersUntil(new Promise((resolve) => setTimeout(resolve, 100_000)));
  expect(times).toEqual(expected);
  expect(await runTimersUntil(survey.checkOnboardingSurveySubmitted())).toBe(true);
});

it("asks nobody again who has answered on another phone", async () => {
  const { phone, server, auth } = await signedInPhone({ locales: ["de-AT"] });
  const { onboardingSurveyActions: survey, userSurveyService } = await phone.run("main", load);
  const isKnown = async () => {
    await survey.refreshOnboardingSurveySubmitted();
    return survey.checkOnboardingSurveySubmitted();
  };
  expect(await isKnown()).toBe(false);
  expect(await userSurveyService.submitOnboardingSurvey(ANSWERS)).toEqual({ success: true });
  expect(server.control.log().at(-1)?.body).toMatchObject({
    payload: ANSWERS,
    metadata: { event_source: "Android", locale: "de-AT" },
  });
  expect(await isKnown()).toBe(true);
  phone.settings.change({ online: false });
  server.accounts.deleteSurveys(auth.user_id);
  expect(await isKnown()).toBe(true);
  phone.settings.change({ online: true });
  expect(await isKnown()).toBe(false);
});
