import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";
import { openSignedInPhone } from "../testing/openSignedInPhone";
import { TestPhone } from "../testing/TestPhone";

const WEB_PAGE_OPTIONS = {
  url: "https://example.com/",
  toolbarColor: "#FFFFFF",
  showTitle: true,
  hideAddressBar: true,
  shareAction: true,
};

it("getInitialURL returns the link that launched the main app, and later links emit url events", async () => {
  const phone = new TestPhone();
  const { Linking } = await phone.loadInApp("main", () => import("react-native"));
  phone.main.onScriptLoaded(["talvoran"]);
  const receivedLinks: string[] = [];
  Linking.addEventListener("url", ({ url }) => receivedLinks.push(url));
  phone.openLink("talvoran://main/home");
  expect(await Linking.getInitialURL()).toBeNull();

  phone.main.close();
  expect(phone.foregroundApp).toBe("home");
  phone.openLink("talvoran://main/history");
  phone.openLink("talvoran://main/settings");
  expect(phone.foregroundApp).toBe("main");
  expect(await Linking.getInitialURL()).toBe("talvoran://main/history");
  expect(receivedLinks).toEqual(["talvoran://main/home", "talvoran://main/settings"]);
  const mountEvents = phone.getLogEntries().filter(({ name }) => /mountRoot/i.test(name));
  expect(mountEvents.map(({ name }) => name)).toEqual(["mountRoot", "unmountRoot", "mountRoot"]);
});

it("the in-app browser loads the product website's pages from the development server", async () => {
  const { phone, server } = await openSignedInPhone();
  const [browser, website] = await phone.loadInApp("main", async () => [
    (await import("../../src/foundation/native/InAppBrowserModule")).InAppBrowserModule,
    (await import("../../src/foundation/configConstants")).TALVORAN_WWW_HOST,
  ]);
  phone.showApp("main");
  const openWebPage = (url: string) => browser?.open({ ...WEB_PAGE_OPTIONS, url });
  await openWebPage(`${website}/terms?language=en`);
  expect(phone.main.webPage?.url).toBe(`${server.url}/terms?language=en`);
  await openWebPage("https://example.com/");
  expect(phone.main.webPage?.url).toBe("https://example.com/");
  await expect(openWebPage("file:///etc/passwd")).rejects.toThrow();

  phone.goBack();
  expect([phone.main.webPage, phone.foregroundApp]).toEqual([null, "main"]);
});

it("reports once per launch whether the main app was opened by its icon or by a link", async () => {
  const phone = new TestPhone();
  const launches: unknown[] = [];
  const launchModule = await phone.loadInApp("main", async () => {
    const { AppLaunchModule } = await import("../../src/foundation/native/AppLaunchModule");
    const { onNativeEvent } = await import("../../src/foundation/native/events");
    onNativeEvent("launchStatusConfirmed", async () => {
      const { data } = (await AppLaunchModule?.getLaunchInfo()) ?? {};
      launches.push([data?.info?.launchReason, data?.info?.launchURL]);
    });
    return AppLaunchModule;
  });
  phone.main.onScriptLoaded(["talvoran"]);
  expect((await launchModule?.getLaunchInfo())?.data).toEqual({});
  phone.showApp("main");
  phone.goHome();
  phone.showApp("main");
  await expect.poll(() => launches).toEqual([["icon", null]]);
  phone.main.close();
  phone.openLink("talvoran://main/home");
  await expect.poll(() => launches.at(1)).toEqual(["link", "talvoran://main/home"]);
});

it("puts the main app in the background while the system settings are open", async () => {
  const phone = new TestPhone();
  const { AppState, Linking } = await phone.loadInApp("main", () => import("react-native"));
  const states: string[] = [];
  AppState.addEventListener("change", (state) => states.push(state));
  phone.showApp("main");
  await Linking.openSettings();
  expect([phone.foregroundApp, phone.settingsPage]).toEqual(["settings", "app"]);
  await Linking.sendIntent("android.settings.WIFI_SETTINGS");
  expect([phone.foregroundApp, phone.settingsPage]).toEqual(["settings", "network"]);
  phone.goBack();
  expect(phone.foregroundApp).toBe("main");
  await expect.poll(() => states).toEqual(["active", "background", "active"]);

  // The main app's hint over the system settings closes when the user goes to the home screen.
  phone.main.onScriptLoaded(["floating"]);
  await Linking.openSettings();
  expect(phone.main.openOverlay("floating", {})).toBe(true);
  phone.goHome();
  expect(phone.main.hasOverlay).toBe(false);
});

const loadModules = async () => ({
  ...(await import("react-native")),
  ...(await import("../../src/foundation/native/FileShareModule")),
  ...(await import("../../src/foundation/native/InAppBrowserModule")),
  ...(await import("../../src/foundation/native/KeyboardStatusModule")),
  ...(await import("../../src/foundation/native/StoreReviewModule")),
});
type AppModules = Awaited<ReturnType<typeof loadModules>>;

// Android pauses an activity while another activity covers it. A dialog does not pause it.
it.each<[window: string, during: string[], open: (app: AppModules, file: string) => unknown]>([
  [
    "a web page",
    ["background", "active"],
    ({ InAppBrowserModule }) => InAppBrowserModule?.open(WEB_PAGE_OPTIONS),
  ],
  [
    "the share sheet",
    ["background", "active"],
    (app, path) => app.FileShareModule?.share({ title: "Log", path }),
  ],
  [
    "a permission request",
    ["background", "active"],
    ({ PermissionsAndroid }) => PermissionsAndroid.request("android.permission.RECORD_AUDIO"),
  ],
  [
    "the store review",
    ["background", "active"],
    ({ StoreReviewModule }) => StoreReviewModule?.request(),
  ],
  [
    "the list of keyboards",
    [],
    ({ KeyboardStatusModule }) => KeyboardStatusModule?.showKeyboardSwitcher(),
  ],
  ["an alert", [], ({ Alert }) => Alert.alert("Delete it?")],
])(
  "opening and closing %s over the main app emits these AppState changes: %j",
  async (_, expectedStates, open) => {
    const phone = new TestPhone({ permissions: { microphone: "denied" } });
    const modules = await phone.loadInApp("main", loadModules);
    const states: string[] = [];
    modules.AppState.addEventListener("change", (state) => states.push(state));
    const path = join(phone.folder, "caches", "words.log");
    writeFileSync(path, "1");
    phone.showApp("main");
    open(modules, path);
    const { main, prompts, shareSheet } = phone;
    await expect.poll(() => main.webPage || prompts.current || shareSheet.file).toBeTruthy();
    phone.goBack();
    phone.goHome();
    await expect.poll(() => states).toEqual(["active", ...expectedStates, "background"]);
  },
);

it("exiting the main app returns to the app whose link opened it", async () => {
  const phone = new TestPhone();
  const { BackHandler } = await phone.loadInApp("main", () => import("react-native"));
  phone.showApp("notes");
  phone.openLink("talvoran://translation-language");
  BackHandler.exitApp();
  await expect.poll(() => phone.foregroundApp).toBe("notes");
  phone.goHome();
  phone.showApp("main");
  BackHandler.exitApp();
  await expect.poll(() => phone.foregroundApp).toBe("home");
});

it("shows the main app in a picture-in-picture window until the user returns to the app", async () => {
  const phone = new TestPhone();
  const { PictureInPictureModule } = await phone.loadInApp(
    "main",
    () => import("../../src/foundation/native/PictureInPictureModule"),
  );
  phone.showApp("main");
  // Android rejects picture-in-picture while another activity covers the app.
  phone.main.openWebPage(WEB_PAGE_OPTIONS);
  await expect(PictureInPictureModule?.enterPictureInPictureMode(3, 4)).rejects.toThrow();
  phone.main.closeWebPage();
  await PictureInPictureModule?.enterPictureInPictureMode(3, 4);
  phone.showApp("notes");
  expect(phone.main.pictureInPicture).toMatchObject({ width: 150, height: 200 });
  phone.showApp("main");
  expect(phone.main.pictureInPicture).toBeNull();
});

it("FileShareModule.share resolves when the share sheet closes, and rejects if the file doesn't exist", async () => {
  const phone = new TestPhone();
  const { FileShareModule } = await phone.loadInApp(
    "main",
    () => import("../../src/foundation/native/FileShareModule"),
  );
  const file = { title: "Share log", path: join(phone.folder, "caches", "recording.log") };
  await expect(FileShareModule?.share(file)).rejects.toThrow();
  writeFileSync(file.path, "1");
  const sharing = FileShareModule?.share(file);
  await expect.poll(() => phone.shareSheet.file).toEqual(file);
  phone.goBack();
  await sharing;
  expect(phone.shareSheet.file).toBeNull();
});

it("Alert.alert shows a system dialog and calls the pressed button's handler", async () => {
  const phone = new TestPhone();
  const { Alert } = await phone.loadInApp("main", () => import("react-native"));
  const pressedButtons: string[] = [];
  const createButton = (text: string) => ({ text, onPress: () => pressedButtons.push(text) });
  Alert.alert("Delete it?", "Nobody can bring it back.", [
    createButton("Cancel"),
    createButton("Delete"),
  ]);
  await expect.poll(() => phone.prompts.current?.text).toBe("Nobody can bring it back.");
  phone.prompts.resolveCurrentPrompt("Delete");
  await expect.poll(() => pressedButtons).toEqual(["Delete"]);
});
