import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";
import { TestPhone } from "../testing/phone";
import { signedInPhone } from "../testing/signedInPhone";

const PAGE = {
  url: "https://example.com/",
  toolbarColor: "#FFFFFF",
  showTitle: true,
  hideAddressBar: true,
  shareAction: true,
};

it("tells an app the link that opened it, and later ones as they come", async () => {
  const phone = new TestPhone();
  const { Linking } = await phone.run("main", () => import("react-native"));
  phone.main.start(["talvoran"]);
  const later: string[] = [];
  Linking.addEventListener("url", ({ url }) => later.push(url));
  phone.open("talvoran://main/home");
  expect(await Linking.getInitialURL()).toBeNull();

  phone.main.close();
  expect(phone.front).toBe("home");
  phone.open("talvoran://main/history");
  phone.open("talvoran://main/settings");
  expect(phone.front).toBe("main");
  expect(await Linking.getInitialURL()).toBe("talvoran://main/history");
  expect(later).toEqual(["talvoran://main/home", "talvoran://main/settings"]);
  const roots = phone.log().filter(({ name }) => /mountRoot/i.test(name));
  expect(roots.map(({ name }) => name)).toEqual(["mountRoot", "unmountRoot", "mountRoot"]);
});

it("opens the product's website at the phone's own server, over the app", async () => {
  const { phone, server } = await signedInPhone();
  const [browser, website] = await phone.run("main", async () => [
    (await import("../../src/foundation/native/InAppBrowserModule")).InAppBrowserModule,
    (await import("../../src/foundation/configConstants")).TALVORAN_WWW_HOST,
  ]);
  phone.show("main");
  const open = (url: string) => browser?.open({ ...PAGE, url });
  await open(`${website}/terms?language=en`);
  expect(phone.main.webPage?.url).toBe(`${server.url}/terms?language=en`);
  await open("https://example.com/");
  expect(phone.main.webPage?.url).toBe("https://example.com/");
  await expect(open("file:///etc/passwd")).rejects.toThrow();

  phone.back();
  expect([phone.main.webPage, phone.front]).toEqual([null, "main"]);
});

it("confirms each launch once it is seen, and says what led to it", async () => {
  const phone = new TestPhone();
  const launches: unknown[] = [];
  const module = await phone.run("main", async () => {
    const { AppLaunchModule } = await import("../../src/foundation/native/AppLaunchModule");
    const { onNativeEvent } = await import("../../src/foundation/native/events");
    onNativeEvent("launchStatusConfirmed", async () => {
      const { data } = (await AppLaunchModule?.getLaunchInfo()) ?? {};
      launches.push([data?.info?.launchReason, data?.info?.launchURL]);
    });
    return AppLaunchModule;
  });
  phone.main.start(["talvoran"]);
  expect((await module?.getLaunchInfo())?.data).toEqual({});
  phone.show("main");
  phone.home();
  phone.show("main");
  await expect.poll(() => launches).toEqual([["icon", null]]);
  phone.main.close();
  phone.open("talvoran://main/home");
  await expect.poll(() => launches.at(1)).toEqual(["link", "talvoran://main/home"]);
});

it("is behind while the system's settings are open, and in front again after back", async () => {
  const phone = new TestPhone();
  const { AppState, Linking } = await phone.run("main", () => import("react-native"));
  const states: string[] = [];
  AppState.addEventListener("change", (state) => states.push(state));
  phone.show("main");
  await Linking.openSettings();
  expect([phone.front, phone.settingsPage]).toEqual(["settings", "app"]);
  await Linking.sendIntent("android.settings.WIFI_SETTINGS");
  expect([phone.front, phone.settingsPage]).toEqual(["settings", "network"]);
  phone.back();
  expect(phone.front).toBe("main");
  await expect.poll(() => states).toEqual(["active", "background", "active"]);

  // A hint over them does not follow people to the home screen.
  phone.main.start(["floating"]);
  await Linking.openSettings();
  expect(phone.main.openOverlay("floating", {})).toBe(true);
  phone.home();
  expect(phone.main.hasOverlay).toBe(false);
});

const loadWindows = async () => ({
  ...(await import("react-native")),
  ...(await import("../../src/foundation/native/FileShareModule")),
  ...(await import("../../src/foundation/native/InAppBrowserModule")),
  ...(await import("../../src/foundation/native/KeyboardStatusModule")),
  ...(await import("../../src/foundation/native/StoreReviewModule")),
});
type Windows = Awaited<ReturnType<typeof loadWindows>>;

// Android pauses an activity while another one lies over it, and not for a dialog.
it.each<[window: string, during: string[], open: (app: Windows, file: string) => unknown]>([
  [
    "a web page",
    ["background", "active"],
    ({ InAppBrowserModule }) => InAppBrowserModule?.open(PAGE),
  ],
  [
    "the share sheet",
    ["background", "active"],
    (app, path) => app.FileShareModule?.share({ title: "Log", path }),
  ],
  [
    "the question for a permission",
    ["background", "active"],
    ({ PermissionsAndroid }) => PermissionsAndroid.request("android.permission.RECORD_AUDIO"),
  ],
  [
    "the store's review",
    ["background", "active"],
    ({ StoreReviewModule }) => StoreReviewModule?.request(),
  ],
  [
    "the list of keyboards",
    [],
    ({ KeyboardStatusModule }) => KeyboardStatusModule?.showKeyboardSwitcher(),
  ],
  ["a dialog of its own", [], ({ Alert }) => Alert.alert("Delete it?")],
])("hears that %s comes and goes over it as %j", async (_, during, open) => {
  const phone = new TestPhone({ permissions: { microphone: "denied" } });
  const app = await phone.run("main", loadWindows);
  const states: string[] = [];
  app.AppState.addEventListener("change", (state) => states.push(state));
  const file = join(phone.folder, "caches", "words.log");
  writeFileSync(file, "1");
  phone.show("main");
  open(app, file);
  const { main, prompts, shareSheet } = phone;
  await expect.poll(() => main.webPage || prompts.open || shareSheet.file).toBeTruthy();
  phone.back();
  phone.home();
  await expect.poll(() => states).toEqual(["active", ...during, "background"]);
});

it("leads back to the notes when their keyboard has opened it", async () => {
  const phone = new TestPhone();
  const { BackHandler } = await phone.run("main", () => import("react-native"));
  phone.show("notes");
  phone.open("talvoran://translation-language");
  BackHandler.exitApp();
  await expect.poll(() => phone.front).toBe("notes");
  phone.home();
  phone.show("main");
  BackHandler.exitApp();
  await expect.poll(() => phone.front).toBe("home");
});

it("is a small window over the other apps until a person comes back to it", async () => {
  const phone = new TestPhone();
  const { PictureInPictureModule } = await phone.run(
    "main",
    () => import("../../src/foundation/native/PictureInPictureModule"),
  );
  phone.show("main");
  // Android refuses a window that another one covers.
  phone.main.openWebPage(PAGE);
  await expect(PictureInPictureModule?.enterPictureInPictureMode(3, 4)).rejects.toThrow();
  phone.main.closeWebPage();
  await PictureInPictureModule?.enterPictureInPictureMode(3, 4);
  phone.show("notes");
  expect(phone.main.small).toMatchObject({ width: 150, height: 200 });
  phone.show("main");
  expect(phone.main.small).toBeNull();
});

it("shares a file until the sheet is closed, and only one that is there", async () => {
  const phone = new TestPhone();
  const { FileShareModule } = await phone.run(
    "main",
    () => import("../../src/foundation/native/FileShareModule"),
  );
  const file = { title: "Share log", path: join(phone.folder, "caches", "recording.log") };
  await expect(FileShareModule?.share(file)).rejects.toThrow();
  writeFileSync(file.path, "1");
  const shared = FileShareModule?.share(file);
  await expect.poll(() => phone.shareSheet.file).toEqual(file);
  phone.back();
  await shared;
  expect(phone.shareSheet.file).toBeNull();
});

it("asks in a dialog of the system, and hears which button was pressed", async () => {
  const phone = new TestPhone();
  const { Alert } = await phone.run("main", () => import("react-native"));
  const pressed: string[] = [];
  const button = (text: string) => ({ text, onPress: () => pressed.push(text) });
  Alert.alert("Delete it?", "Nobody can bring it back.", [button("Cancel"), button("Delete")]);
  await expect.poll(() => phone.prompts.open?.text).toBe("Nobody can bring it back.");
  phone.prompts.answer("Delete");
  await expect.poll(() => pressed).toEqual(["Delete"]);
});
