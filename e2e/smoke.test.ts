import type { FrameLocator } from "playwright-core";
import { expect, it } from "vitest";
import { openPhone } from "./openPhone";
import { getCenter, getStableCenter } from "./PhoneInBrowser";

it("types a letter into the note, and the text field keeps the focus", async () => {
  const phone = await openPhone();
  await phone.openNote("ab", 1);
  await phone.switchKeyboardPage(1);
  const keyCenter = await phone.getKeyCenter("t");
  await phone.tap(keyCenter);
  await phone.tap(keyCenter);
  await expect.poll(() => phone.getNoteText()).toBe("attb");
  const getFocusedLabel = () => phone.page.evaluate(() => document.activeElement?.ariaLabel);
  expect(await getFocusedLabel()).toBe("Note");
  // The Tab key skips the simulated keyboard, which is only for touches.
  await phone.page.keyboard.press("Tab");
  expect(await getFocusedLabel()).toBe("Back");
  expect(phone.errors).toEqual([]);
});

it("types both letters when the touches of two fingers overlap", async () => {
  const phone = await openPhone();
  await phone.openNote();
  await phone.switchKeyboardPage(1);
  const logLength = await phone.page.evaluate(() => window.phone.log().length);
  await phone.touchDown(await phone.getKeyCenter("T"), 0);
  await phone.touchDown(await phone.getKeyCenter("I"), 1);
  await phone.touchUp(0);
  await phone.touchUp(1);
  await expect.poll(() => phone.getNoteText()).toBe("Ti");
  const touchEvents = await phone.page.evaluate(
    (logLength) =>
      window.phone
        .log()
        .slice(logLength)
        .filter((entry) => entry.name.startsWith("onNativeTouch"))
        .map(({ name, detail }) => [
          name,
          (detail as { touches: { id: number }[] }).touches.map(({ id }) => id),
        ]),
    logLength,
  );
  expect(touchEvents).toEqual([
    ["onNativeTouchStart", [0]],
    ["onNativeTouchStart", [1]],
    ["onNativeTouchEnd", [0]],
    ["onNativeTouchEnd", [1]],
  ]);
});

it("types into the main app's own text field, then goes back until the app is closed", async () => {
  const phone = await openPhone();
  const field = await phone.openMainAppTextField();
  await field.tap();
  await phone.waitForAnimations(".keyboard");
  await phone.switchKeyboardPage(1);
  await phone.tap(await phone.getKeyCenter("T"));
  await expect.poll(() => field.inputValue()).toBe("T");
  const getForegroundApp = () => phone.page.locator(".phone").getAttribute("data-front");
  const getKeyboardVisibility = () => phone.page.locator(".keyboard").getAttribute("data-shown");
  expect(await getKeyboardVisibility()).toBe("true");
  await phone.page.getByLabel("Back").click();
  expect([await getForegroundApp(), await getKeyboardVisibility()]).toEqual(["main", "false"]);
  await phone.page.getByLabel("Back").click();
  await field.waitFor({ state: "detached" });
  expect(await getForegroundApp()).toBe("main");
  await phone.page.getByLabel("Back").click();
  await expect.poll(getForegroundApp).toBe("home");
});

it("opens the keyboard when the user taps an empty part of the note", async () => {
  const phone = await openPhone();
  await phone.page.evaluate(() => window.phone.show("notes"));
  await phone.waitForAnimations(".notes");
  const noteBounds = await phone.page.locator(".sheet").boundingBox();
  if (!noteBounds) throw new Error("No note is shown.");
  await phone.tap({ x: noteBounds.x + 20, y: noteBounds.y + noteBounds.height - 20 });
  await phone.page.locator('.keyboard[data-shown="true"]').waitFor();
});

it("restores the note after a reload, and after the user returns from another web page", async () => {
  const phone = await openPhone();
  const { page } = phone;
  const typeLetter = async (letter: string) => {
    await phone.waitForAnimations(".keyboard");
    await phone.switchKeyboardPage(1);
    await phone.tap(await phone.getKeyCenter(letter));
  };
  await phone.openNote("ab", 1);
  // Unknown settings, stored by another version of the simulator, must not cause an error.
  await page.evaluate(() => localStorage.setItem("phone-settings", '{"gone": 1}'));
  await page.reload();
  await page.evaluate(() => window.phone.ready);
  await typeLetter("t");
  await expect.poll(() => phone.getNoteText()).toBe("atb");

  await page.evaluate(() => {
    document.title = "left";
  });
  await page.goto(phone.server.url);
  await page.evaluate(() => void setTimeout(() => history.back()));
  // The browser first shows the old page from its cache. Then the page reloads itself.
  await page.waitForFunction(() => window.phone && document.title !== "left");
  await page.evaluate(() => window.phone.ready);
  await typeLetter("u");
  await expect.poll(() => phone.getNoteText()).toBe("atub");
});

it("shows a plain keyboard as long as Talvoran's keyboard is not selected", async () => {
  const phone = await openPhone({ keyboardActive: false });
  await phone.openNote("ab");
  await phone.waitForAnimations(".plain-keyboard");
  const plainKeyboard = phone.page.locator(".plain-keyboard");
  const tap = async (label: string) =>
    phone.tap(await getCenter(plainKeyboard.getByLabel(label, { exact: true })));
  for (const label of ["Shift", "C", "d", "Delete", "Return", "e"]) await tap(label);
  expect(await phone.getNoteText()).toBe("abC\ne");
  await phone.page.getByRole("switch", { name: "Talvoran keyboard" }).click();
  await phone.waitForAnimations(".keyboard");
  await phone.switchKeyboardPage(1);
  await phone.tap(await phone.getKeyCenter("t"));
  await expect.poll(() => phone.getNoteText()).toBe("abC\net");
  // Android stops the keyboard's service with the first change, and starts a new one with the
  // second.
  await phone.page.evaluate(() => {
    window.phone.set({ keyboardActive: false });
    window.phone.set({ keyboardActive: true });
  });
  await phone.switchKeyboardPage(1);
  await phone.tap(await phone.getKeyCenter("u"));
  await expect.poll(() => phone.getNoteText()).toBe("abC\netu");
});

it("restarts the keyboard, and renders the main app again after it was closed", async () => {
  const phone = await openPhone();
  await phone.openNote();
  await phone.page.evaluate(() => window.phone.restart("keyboard"));
  await phone.switchKeyboardPage(1);
  await phone.tap(await phone.getKeyCenter("T"));
  await expect.poll(() => phone.getNoteText()).toBe("T");

  const field = await phone.openMainAppTextField();
  await field.fill("gone");
  await phone.page.evaluate(() => window.phone.closeMain());
  await field.waitFor({ state: "detached" });
  await phone.openMainAppTextField();
  expect(await field.inputValue()).toBe("");
});

/**
 * Starts a timer, an interval, an animation frame and a request in an app. Returns the names of the
 * callbacks that have run.
 */
const startTimers = (app: FrameLocator) =>
  app.locator("body").evaluateHandle(() => {
    const completed: string[] = [];
    const createCallback = (name: string) => () => completed.push(name);
    const interval = setInterval(() => {
      completed.push("interval");
      clearInterval(interval);
    });
    setTimeout(createCallback("timer"));
    requestAnimationFrame(createCallback("animation frame"));
    const clearedTimer = setTimeout(createCallback("cleared timer"));
    fetch(location.href).then(createCallback("response"));
    return { completed, clear: () => clearTimeout(clearedTimer) };
  });

it("runs timers and animations of an app only between resume and pause, as Android does", async () => {
  const phone = await openPhone();
  const { page } = phone;
  const allCallbacks = ["animation frame", "interval", "response", "timer"];
  const mainAppTimers = await startTimers(phone.mainApp);
  const getCompletedNames = () => mainAppTimers.evaluate(({ completed }) => completed.toSorted());
  // The main app isn't in the foreground, so nothing may run in it during this time.
  await page.waitForTimeout(300);
  expect(await getCompletedNames()).toEqual([]);
  await mainAppTimers.evaluate(({ clear }) => clear());
  await page.evaluate(() => window.phone.show("main"));
  await expect.poll(getCompletedNames).toEqual(allCallbacks);

  // The keyboard's service keeps running while the keyboard is hidden, until the user selects
  // another keyboard.
  await phone.openNote();
  await page.evaluate(() => window.phone.keyboard.hide());
  const hiddenKeyboardTimers = await startTimers(phone.keyboard);
  await expect
    .poll(() => hiddenKeyboardTimers.evaluate(({ completed }) => completed.length))
    .toBe(allCallbacks.length + 1);
  await page.evaluate(() => window.phone.set({ keyboardActive: false }));
  const stoppedKeyboardTimers = await startTimers(phone.keyboard);
  await page.waitForTimeout(300);
  expect(await stoppedKeyboardTimers.evaluate(({ completed }) => completed)).toEqual([]);
});

it("the user can continue to type after a click in the simulator's settings", async () => {
  const phone = await openPhone();
  await phone.openNote("a");
  await phone.switchKeyboardPage(1);
  await phone.page.getByLabel("State of the microphone").click();
  await phone.page.getByRole("heading", { name: "This phone" }).click();
  // Clicks next to the phone and its settings, as users do to return to the browser's window.
  await phone.page.mouse.click(4, 4);
  await phone.tap(await phone.getKeyCenter("t"));
  await expect.poll(() => phone.getNoteText()).toBe("at");
  expect(phone.errors).toEqual([]);
});

it("the simulator fits a mobile browser, where a button opens its settings", async () => {
  const phone = await openPhone();
  const devtools = await phone.page.context().newCDPSession(phone.page);
  const screenSize = { width: 390, height: 700, deviceScaleFactor: 1, mobile: true };
  await devtools.send("Emulation.setDeviceMetricsOverride", screenSize);
  await phone.page.reload();
  await phone.page.evaluate(() => window.phone.ready);
  const phoneBounds = await phone.page.locator(".phone").boundingBox();
  expect(phoneBounds?.y).toBeGreaterThanOrEqual(0);
  expect((phoneBounds?.y ?? 0) + (phoneBounds?.height ?? 0)).toBeLessThanOrEqual(screenSize.height);

  const sentence = phone.page.getByText("Where is the station?");
  expect(await sentence.isVisible()).toBe(false);
  await phone.tap(await getCenter(phone.page.getByLabel("Settings", { exact: true })));
  await phone.tap(await getStableCenter(sentence));
  await sentence.waitFor({ state: "hidden" });
});

it("shows the requirements if the browser can't run the simulator's scripts", async () => {
  const phone = await openPhone();
  await phone.page.route("**/*.js", (route) => route.fulfill({ body: "a newer language" }));
  await phone.page.reload();
  await phone.page.getByText("The phone needs JavaScript and a current browser.").waitFor();
});

it("a swipe across the keyboard does not make the browser go back", async () => {
  const phone = await openPhone();
  const { page } = phone;
  const phoneUrl = page.url();
  await page.goto(phone.server.url);
  await page.goto(phoneUrl);
  await page.evaluate(() => window.phone.ready);
  // With more page tabs than fit, the browser scrolls them and also handles the swipe.
  await phone.openInputMethods(
    ...[
      "en-US:qwerty",
      "de-DE:qwertz",
      "zh-CN:pinyin_full",
      "ja-JP:kana_12key_flick",
      "ko-KR:dubeolsik",
    ],
  );
  await phone.swipeHorizontally(await getCenter(phone.keyboard.getByTestId("page-1")), 500);
  // The browser would go back only after a moment.
  await page.waitForTimeout(1000);
  expect(page.url()).toBe(phoneUrl);
});

it("supports range requests for files, which some media players need", async () => {
  const phone = await openPhone();
  const fetchPage = async (range?: string) => {
    const response = await fetch(phone.page.url(), range ? { headers: { Range: range } } : {});
    return [response.status, response.headers.get("Content-Range"), await response.text()] as const;
  };
  const fullResponse = await fetchPage();
  const text = fullResponse[2];
  const size = text.length;
  expect(await fetchPage("bytes=2-4")).toEqual([206, `bytes 2-4/${size}`, text.slice(2, 5)]);
  expect(await fetchPage("bytes=5-")).toEqual([206, `bytes 5-${size - 1}/${size}`, text.slice(5)]);
  expect(await fetchPage(`bytes=5-${size}`)).toEqual(await fetchPage("bytes=5-"));
  for (const invalidRange of [`bytes=${size}-`, "bytes=4-2", "bytes=x"])
    expect(await fetchPage(invalidRange)).toEqual(fullResponse);
});

it("rejects requests and connections from pages of other origins", async () => {
  const phone = await openPhone();
  const { origin, host } = new URL(phone.page.url());
  const fetchStatus = async (headers: Record<string, string>) =>
    (await fetch(origin, { headers })).status;
  expect(await fetchStatus({})).toBe(200);
  expect(await fetchStatus({ Origin: "http://evil.example" })).toBe(403);
  expect(await fetchStatus({ "Sec-Fetch-Site": "cross-site" })).toBe(403);
  const { WebSocket } = await import("ws");
  const canConnect = (requestOrigin: string) =>
    new Promise((resolve) => {
      const socket = new WebSocket(`ws://${host}/phone`, { origin: requestOrigin });
      socket.on("open", () => resolve(true)).on("error", () => resolve(false));
    });
  expect(await canConnect("http://evil.example")).toBe(false);
  expect(await canConnect(origin)).toBe(true);
});
