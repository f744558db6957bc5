import type { FrameLocator } from "playwright-core";
import { expect, it } from "vitest";
import { openPhone } from "./openPhone";
import { getCenter, getStableCenter } from "./PhoneInBrowser";

it("the text field keeps the focus while the user types on the keyboard", async () => {
  const phone = await openPhone();
  await phone.openNote("ab", 1);
  await phone.switchKeyboardPage(1);
  const keyCenter = await phone.getKeyCenter("t");
  await phone.tap(keyCenter);
  await phone.tap(keyCenter);
  await expect.poll(() => phone.getNoteText()).toBe("attb");
  const getFocusedLabel = () => phone.page.evaluate(() => document.activeElement?.ariaLabel);
  expect(await getFocusedLabel()).toBe("Note");
  // The Tab key must skip the simulated keyboard, because it can only be used by touch.
  await phone.page.keyboard.press("Tab");
  expect(await getFocusedLabel()).toBe("Back");
  expect(phone.errors).toEqual([]);
});

it("the keyboard keeps its content while it slides out", async () => {
  const phone = await openPhone();
  await phone.openNote();
  await phone.getKeyCenter("Tap to speak");
  const visibleTexts = await phone.page.evaluate(async () => {
    const frame = document.querySelector<HTMLIFrameElement>("iframe[name=keyboard]");
    const texts: string[] = [];
    window.phone.keyboard.hide();
    for (let frameCount = 0; frameCount < 3; frameCount++) {
      await new Promise(requestAnimationFrame);
      texts.push(frame?.contentDocument?.body.textContent ?? "");
    }
    return texts;
  });
  for (const text of visibleTexts) expect(text).toContain("Tap to speak");
  await phone.keyboard.getByText("Tap to speak").waitFor({ state: "detached" });
});

it("types both letters when two keys are pressed at the same time", async () => {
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

it("in the main app, the back button closes the keyboard before it closes the screen", async () => {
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

it("tapping an empty part of a note opens the keyboard", async () => {
  const phone = await openPhone();
  await phone.page.evaluate(() => window.phone.show("notes"));
  await phone.waitForAnimations(".notes");
  const noteBounds = await phone.page.locator(".sheet").boundingBox();
  if (!noteBounds) throw new Error("No note is shown.");
  await phone.tap({ x: noteBounds.x + 20, y: noteBounds.y + noteBounds.height - 20 });
  await phone.page.locator('.keyboard[data-shown="true"]').waitFor();
});

it("restores the note's text when the user reloads the simulator's page or returns to it", async () => {
  const phone = await openPhone();
  const { page } = phone;
  const typeLetter = async (letter: string) => {
    await phone.waitForAnimations(".keyboard");
    await phone.switchKeyboardPage(1);
    await phone.tap(await phone.getKeyCenter(letter));
  };
  await phone.openNote("ab", 1);
  // Unknown settings from another version of the simulator must not cause an error.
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
  // The browser first restores the old page from its cache. Wait until that page has reloaded
  // itself.
  await page.waitForFunction(() => window.phone && document.title !== "left");
  await page.evaluate(() => window.phone.ready);
  await typeLetter("u");
  await expect.poll(() => phone.getNoteText()).toBe("atub");
});

it("shows a basic system keyboard while the Talvoran keyboard isn't selected", async () => {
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
  // The first change stops the keyboard's Android service, and the second one starts a new service.
  await phone.page.evaluate(() => {
    window.phone.set({ keyboardActive: false });
    window.phone.set({ keyboardActive: true });
  });
  await phone.switchKeyboardPage(1);
  await phone.tap(await phone.getKeyCenter("u"));
  await expect.poll(() => phone.getNoteText()).toBe("abC\netu");
});

it("the keyboard and the main app can be restarted without restarting the simulator", async () => {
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
 * Starts timers, an animation frame and a request in an app. Returns the list of completed
 * callbacks, and a function that clears one of the timers.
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

it("pauses an app's timers and animations while the app is in the background", async () => {
  const phone = await openPhone();
  const { page } = phone;
  const allCallbacks = ["animation frame", "interval", "response", "timer"];
  const mainAppTimers = await startTimers(phone.mainApp);
  const getCompletedNames = () => mainAppTimers.evaluate(({ completed }) => completed.toSorted());
  // The main app is in the background, so none of its callbacks may run.
  await page.waitForTimeout(300);
  expect(await getCompletedNames()).toEqual([]);
  await mainAppTimers.evaluate(({ clear }) => clear());
  await page.evaluate(() => window.phone.show("main"));
  await expect.poll(getCompletedNames).toEqual(allCallbacks);

  // A hidden keyboard keeps running until the user selects another keyboard.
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

it("the keyboard stays open when the user clicks outside the simulated phone", async () => {
  const phone = await openPhone();
  await phone.openNote("a");
  await phone.switchKeyboardPage(1);
  await phone.page.getByLabel("State of the microphone").click();
  await phone.page.getByRole("heading", { name: "This phone" }).click();
  // Click an empty part of the page, as users do to bring the browser window to the front.
  await phone.page.mouse.click(4, 4);
  await phone.tap(await phone.getKeyCenter("t"));
  await expect.poll(() => phone.getNoteText()).toBe("at");
  expect(phone.errors).toEqual([]);
});

it("the simulator fits on the screen of a mobile browser", async () => {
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

it("shows the browser requirements if the browser can't run the simulator's scripts", async () => {
  const phone = await openPhone();
  await phone.page.route("**/*.js", (route) => route.fulfill({ body: "a newer language" }));
  await phone.page.reload();
  await phone.page.getByText("The phone needs JavaScript and a current browser.").waitFor();
});

it("swiping on the keyboard doesn't trigger the browser's back gesture", async () => {
  const phone = await openPhone();
  const { page } = phone;
  const phoneUrl = page.url();
  await page.goto(phone.server.url);
  await page.goto(phoneUrl);
  await page.evaluate(() => window.phone.ready);
  // Open more pages than fit in the page switcher. The browser then scrolls the switcher, and could
  // treat the swipe as its back gesture.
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
  // Wait, because the browser would go back with a delay.
  await page.waitForTimeout(1000);
  expect(page.url()).toBe(phoneUrl);
});

it("the simulator's server supports HTTP range requests", async () => {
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

it("the simulator's server rejects requests and WebSocket connections from other origins", async () => {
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
