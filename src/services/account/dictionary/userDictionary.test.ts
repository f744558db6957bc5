import { expect, it, vi } from "vitest";
import { openSignedInPhone } from "../../../../phone/testing/openSignedInPhone";

const PATH = "/user/dictionary/list";

async function openApp(terms: string[]) {
  const { phone, server, auth } = await openSignedInPhone();
  for (const term of terms) server.accounts.addWord(auth.user_id, term, false);
  const app = await phone.loadInApp("main", async () => ({
    ...(await import("./userDictionaryState")),
    ...(await import("../userInfoState")),
    ...(await import("../../../i18n/initI18n")),
    ...(await import("../../../locales/main/localeFilesMap")),
    ...(await import("../../../ui/overlays/GlobalToast")),
    ...(await import("../../api/networkInfoService")),
  }));
  await app.initI18n(app.MAIN_LOCALE_FILES_MAP, "main");
  await app.userInfoActions.getUserInfo();
  const { getAllWords, ...actions } = app.userDictionaryActions;
  const getTerms = () => app.useUserDictionaryState.getState().data.map(({ term }) => term);
  const startSlowLoad = async (load: () => Promise<void>) => {
    server.control.addRule({ path: PATH, delay: 300 });
    const loaded = load();
    await expect.poll(() => server.control.peekRule(PATH)).toBeNull();
    return { loaded };
  };
  return { ...app, ...actions, getAllWords, phone, server, getTerms, startSlowLoad };
}

it.each([true, false])(
  "a deleted dictionary word doesn't reappear when an earlier refresh completes (in the background: %s)",
  async (silent) => {
    const app = await openApp(["Talvoran", "Morvex"]);
    await app.getAllWords();
    expect(app.getTerms()).toEqual(["Morvex", "Talvoran"]);
    const { loaded } = await app.startSlowLoad(() => app.getAllWords({ disableLoading: silent }));
    const [first] = app.useUserDictionaryState.getState().data;
    await app.deleteWord(first?.user_dictionary_id ?? "");
    expect(app.getTerms()).toEqual(["Talvoran"]);
    await loaded;
    await expect.poll(() => app.useUserDictionaryState.getState().loading).toBe(false);
    expect(app.getTerms()).toEqual(["Talvoran"]);
  },
);

it("updates the list if the response to a new or deleted dictionary word is lost", async () => {
  const app = await openApp(["Talvoran"]);
  await app.getAllWords();
  app.server.control.addRule({ path: "/user/dictionary/add", dropResponse: true });
  expect(await app.addWord({ term: "Morvex" })).toMatchObject({ success: false });
  await expect.poll(app.getTerms).toEqual(["Morvex", "Talvoran"]);
  app.server.control.addRule({ path: "/user/dictionary/delete", dropResponse: true });
  const [first] = app.useUserDictionaryState.getState().data;
  expect(await app.deleteWord(first?.user_dictionary_id ?? "")).toMatchObject({ success: false });
  await expect.poll(app.getTerms).toEqual(["Talvoran"]);
});

it("discards dictionary words that arrive after the user has signed out", async () => {
  const app = await openApp(["Talvoran"]);
  const { loaded } = await app.startSlowLoad(() => app.getAllWords());
  // A second call while the list is loading doesn't send another request.
  await app.getAllWords();
  expect(app.useUserDictionaryState.getState()).toMatchObject({ loading: true, data: [] });
  await app.userInfoActions.clearUserInfo();
  await loaded;
  expect(app.useUserDictionaryState.getState()).toEqual({
    loading: false,
    hasLoaded: false,
    data: [],
  });
});

it("shows the server's error message if it rejects a new dictionary word", async () => {
  const app = await openApp(["Talvoran"]);
  const errorToast = vi.spyOn(app.GlobalToast, "error");
  await app.getAllWords();
  expect(await app.addWord({ term: "Talvoran" })).toMatchObject({ success: false });
  expect(errorToast).toHaveBeenCalledExactlyOnceWith("This word is in your dictionary already.");
  app.server.control.addRule({ path: PATH, status: 200, body: { status: "OK", data: {} } });
  await app.getAllWords();
  expect(app.getTerms()).toEqual(["Talvoran"]);
});

it("shows a network error if reloading the dictionary fails, but not if the first load fails", async () => {
  const app = await openApp(["Talvoran"]);
  const told = vi.spyOn(app.GlobalToast, "error");
  const setOnline = async (online: boolean) => {
    app.phone.settings.update({ online });
    await expect.poll(() => app.networkInfoService.isNetworkConnected).toBe(online);
  };
  await setOnline(false);
  await app.getAllWords();
  await setOnline(true);
  await app.getAllWords();
  await setOnline(false);
  await app.getAllWords({ disableLoading: true });
  expect(told).not.toHaveBeenCalled();
  await app.getAllWords();
  expect(told).toHaveBeenCalledExactlyOnceWith("No internet connection");
});

it("skips invalid dictionary words in the server's response and shows the others", async () => {
  const app = await openApp([]);
  const words = [{ user_dictionary_id: 1 }, null, { user_dictionary_id: 2, term: "Morvex" }];
  app.server.control.addRule({ path: PATH, status: 200, body: { status: "OK", data: { words } } });
  await app.getAllWords();
  expect(app.getTerms()).toEqual(["Morvex"]);
});

it("saves added, edited and deleted dictionary words on the server", async () => {
  const app = await openApp(["Talvoran"]);
  const successToast = vi.spyOn(app.GlobalToast, "success");
  await app.getAllWords();
  await app.addWord({ term: "Morvx" });
  await expect.poll(app.getTerms).toEqual(["Morvx", "Talvoran"]);
  const getWordId = (term: string) =>
    app.useUserDictionaryState.getState().data.find((word) => word.term === term)
      ?.user_dictionary_id ?? "";
  await app.updateWord(getWordId("Morvx"), { term: "Morvex" });
  expect(app.getTerms()).toEqual(["Morvex", "Talvoran"]);
  await app.deleteWord(getWordId("Talvoran"));
  expect(app.getTerms()).toEqual(["Morvex"]);
  await app.getAllWords();
  expect(app.getTerms()).toEqual(["Morvex"]);
  const texts = successToast.mock.calls.map(([text]) => text);
  expect(texts).toEqual(['Added "Morvx"', 'Updated "Morvex"', '"Talvoran" deleted']);
});
