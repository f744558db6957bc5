import type { FrameLocator } from "playwright-core";
import { expect, it } from "vitest";
import { getCenter, getStableCenter } from "./PhoneInBrowser";
import { openPhone } from "./phone";

it("types a letter into the notes, and the field keeps the focus", async () => {
  const phone = await openPhone();
  await phone.write("ab", 1);
  await phone.showPage(1);
  const key = await phone.key("t");
  await phone.tap(key);
  await phone.tap(key);
  await expect.poll(() => phone.text()).toBe("attb");
  const focus = () => phone.page.evaluate(() => document.activeElement?.ariaLabel);
  expect(await focus()).toBe("Note");
  // A phone's keyboard is for fingers: the tab key goes past it.
  await phone.page.keyboard.press("Tab");
  expect(await focus()).toBe("Back");
  expect(phone.errors).toEqual([]);
});

it("tells fingers apart", async () => {
  const phone = await openPhone();
  await phone.write();
  await phone.showPage(1);
  const before = await phone.page.evaluate(() => window.phone.log().length);
  await phone.press(await phone.key("T"), 0);
  await phone.press(await phone.key("I"), 1);
  await phone.lift(0);
  await phone.lift(1);
  await expect.poll(() => phone.text()).toBe("Ti");
  const touches = await phone.page.evaluate(
    (before) =>
      window.phone
        .log()
        .slice(before)
        .filter((entry) => entry.name.startsWith("onNativeTouch"))
        .map(({ name, detail }) => [
          name,
          (detail as { touches: { id: number }[] }).touches.map(({ id }) => id),
        ]),
    before,
  );
  expect(touches).toEqual([
    ["onNativeTouchStart", [0]],
    ["onNativeTouchStart", [1]],
    ["onNativeTouchEnd", [0]],
    ["onNativeTouchEnd", [1]],
  ]);
});

it("writes into the main app's own field too, and goes back from there", async () => {
  const phone = await openPhone();
  const field = await phone.showMainField();
  await field.tap();
  await phone.settled(".keyboard");
  await phone.showPage(1);
  await phone.tap(await phone.key("T"));
  await expect.poll(() => field.inputValue()).toBe("T");
  const front = () => phone.page.locator(".phone").getAttribute("data-front");
  const shown = () => phone.page.locator(".keyboard").getAttribute("data-shown");
  expect(await shown()).toBe("true");
  await phone.page.getByLabel("Back").click();
  expect([await front(), await shown()]).toEqual(["main", "false"]);
  await phone.page.getByLabel("Back").click();
  await field.waitFor({ state: "detached" });
  expect(await front()).toBe("main");
  await phone.page.getByLabel("Back").click();
  await expect.poll(front).toBe("home");
});

it("begins to write wherever the note is tapped", async () => {
  const phone = await openPhone();
  await phone.page.evaluate(() => window.phone.show("notes"));
  await phone.settled(".notes");
  const sheet = await phone.page.locator(".sheet").boundingBox();
  if (!sheet) throw new Error("No note is shown.");
  await phone.tap({ x: sheet.x + 20, y: sheet.y + sheet.height - 20 });
  await phone.page.locator('.keyboard[data-shown="true"]').waitFor();
});

it("comes back to the note when the page loads itself anew, and from another page", async () => {
  const phone = await openPhone();
  const { page } = phone;
  const type = async (letter: string) => {
    await phone.settled(".keyboard");
    await phone.showPage(1);
    await phone.tap(await phone.key(letter));
  };
  await phone.write("ab", 1);
  // What another version of the phone has left there is no hindrance.
  await page.evaluate(() => localStorage.setItem("phone-settings", '{"gone": 1}'));
  await page.reload();
  await page.evaluate(() => window.phone.ready);
  await type("t");
  await expect.poll(() => phone.text()).toBe("atb");

  await page.evaluate(() => {
    document.title = "left";
  });
  await page.goto(phone.server.url);
  await page.evaluate(() => void setTimeout(() => history.back()));
  // The browser shows the page as it was left, and then that loads itself anew.
  await page.waitForFunction(() => window.phone && document.title !== "left");
  await page.evaluate(() => window.phone.ready);
  await type("u");
  await expect.poll(() => phone.text()).toBe("atub");
});

it("has a plain keyboard for as long as Talvoran's is not chosen", async () => {
  const phone = await openPhone({ keyboardActive: false });
  await phone.write("ab");
  await phone.settled(".plain-keyboard");
  const plain = phone.page.locator(".plain-keyboard");
  const tap = async (label: string) =>
    phone.tap(await getCenter(plain.getByLabel(label, { exact: true })));
  for (const label of ["Shift", "C", "d", "Delete", "Return", "e"]) await tap(label);
  expect(await phone.text()).toBe("abC\ne");
  await phone.page.getByRole("switch", { name: "Talvoran keyboard" }).click();
  await phone.settled(".keyboard");
  await phone.showPage(1);
  await phone.tap(await phone.key("t"));
  await expect.poll(() => phone.text()).toBe("abC\net");
  // Android ends the keyboard's service with each change, and starts it anew.
  await phone.page.evaluate(() => {
    window.phone.set({ keyboardActive: false });
    window.phone.set({ keyboardActive: true });
  });
  await phone.showPage(1);
  await phone.tap(await phone.key("u"));
  await expect.poll(() => phone.text()).toBe("abC\netu");
});

it("starts an app afresh, and draws one anew that was closed", async () => {
  const phone = await openPhone();
  await phone.write();
  await phone.page.evaluate(() => window.phone.restart("keyboard"));
  await phone.showPage(1);
  await phone.tap(await phone.key("T"));
  await expect.poll(() => phone.text()).toBe("T");

  const field = await phone.showMainField();
  await field.fill("gone");
  await phone.page.evaluate(() => window.phone.closeMain());
  await field.waitFor({ state: "detached" });
  await phone.showMainField();
  expect(await field.inputValue()).toBe("");
});

/** Starts one of each kind in an app, and lists what has run. */
const startTimers = (app: FrameLocator) =>
  app.locator("body").evaluateHandle(() => {
    const ran: string[] = [];
    const run = (name: string) => () => ran.push(name);
    const interval = setInterval(() => {
      ran.push("interval");
      clearInterval(interval);
    });
    setTimeout(run("timer"));
    requestAnimationFrame(run("animation frame"));
    const cleared = setTimeout(run("cleared timer"));
    fetch(location.href).then(run("response"));
    return { ran, clear: () => clearTimeout(cleared) };
  });

it("runs timers and animations of an app only between resume and pause, as Android does", async () => {
  const phone = await openPhone();
  const { page } = phone;
  const all = ["animation frame", "interval", "response", "timer"];
  const started = await startTimers(phone.main);
  const ran = () => started.evaluate(({ ran }) => ran.toSorted());
  // In the page around the app the same time passes.
  await page.waitForTimeout(300);
  expect(await ran()).toEqual([]);
  await started.evaluate(({ clear }) => clear());
  await page.evaluate(() => window.phone.show("main"));
  await expect.poll(ran).toEqual(all);

  // The keyboard's service goes on while the keyboard is hidden, until another one is chosen.
  await phone.write();
  await page.evaluate(() => window.phone.keyboard.hide());
  const hidden = await startTimers(phone.keyboard);
  await expect.poll(() => hidden.evaluate(({ ran }) => ran.length)).toBe(all.length + 1);
  await page.evaluate(() => window.phone.set({ keyboardActive: false }));
  const ended = await startTimers(phone.keyboard);
  await page.waitForTimeout(300);
  expect(await ended.evaluate(({ ran }) => ran)).toEqual([]);
});

it("goes on writing while somebody changes the phone's settings", async () => {
  const phone = await openPhone();
  await phone.write("a");
  await phone.showPage(1);
  await phone.page.getByLabel("State of the microphone").click();
  await phone.page.getByRole("heading", { name: "This phone" }).click();
  // Beside phone and drawer: people click there to come back to the window.
  await phone.page.mouse.click(4, 4);
  await phone.tap(await phone.key("t"));
  await expect.poll(() => phone.text()).toBe("at");
  expect(phone.errors).toEqual([]);
});

it("fits a phone's own browser, with the drawer within reach", async () => {
  const phone = await openPhone();
  const devtools = await phone.page.context().newCDPSession(phone.page);
  const size = { width: 390, height: 700, deviceScaleFactor: 1, mobile: true };
  await devtools.send("Emulation.setDeviceMetricsOverride", size);
  await phone.page.reload();
  await phone.page.evaluate(() => window.phone.ready);
  const box = await phone.page.locator(".phone").boundingBox();
  expect(box?.y).toBeGreaterThanOrEqual(0);
  expect((box?.y ?? 0) + (box?.height ?? 0)).toBeLessThanOrEqual(size.height);

  const sentence = phone.page.getByText("Where is the station?");
  expect(await sentence.isVisible()).toBe(false);
  await phone.tap(await getCenter(phone.page.getByLabel("Settings", { exact: true })));
  await phone.tap(await getStableCenter(sentence));
  await sentence.waitFor({ state: "hidden" });
});

it("says what it needs where its scripts cannot run", async () => {
  const phone = await openPhone();
  await phone.page.route("**/*.js", (route) => route.fulfill({ body: "a newer language" }));
  await phone.page.reload();
  await phone.page.getByText("The phone needs JavaScript and a current browser.").waitFor();
});

it("stays when a finger swipes across the keyboard, with another page to go back to", async () => {
  const phone = await openPhone();
  const { page } = phone;
  const address = page.url();
  await page.goto(phone.server.url);
  await page.goto(address);
  await page.evaluate(() => window.phone.ready);
  // More pages than fit: the browser moves them.
  await phone.showKeyboard(
    ...[
      "en-US:qwerty",
      "de-DE:qwertz",
      "zh-CN:pinyin_full",
      "ja-JP:kana_12key_flick",
      "ko-KR:dubeolsik",
    ],
  );
  await phone.swipe(await getCenter(phone.keyboard.getByTestId("page-1")), 500);
  // The browser would go back a little later.
  await page.waitForTimeout(1000);
  expect(page.url()).toBe(address);
});

it("sends parts of a file, as some players want them", async () => {
  const phone = await openPhone();
  const ask = async (range?: string) => {
    const reply = await fetch(phone.page.url(), range ? { headers: { Range: range } } : {});
    return [reply.status, reply.headers.get("Content-Range"), await reply.text()] as const;
  };
  const whole = await ask();
  const text = whole[2];
  const size = text.length;
  expect(await ask("bytes=2-4")).toEqual([206, `bytes 2-4/${size}`, text.slice(2, 5)]);
  expect(await ask("bytes=5-")).toEqual([206, `bytes 5-${size - 1}/${size}`, text.slice(5)]);
  expect(await ask(`bytes=5-${size}`)).toEqual(await ask("bytes=5-"));
  for (const odd of [`bytes=${size}-`, "bytes=4-2", "bytes=x"])
    expect(await ask(odd)).toEqual(whole);
});

it("refuses pages of other origins", async () => {
  const phone = await openPhone();
  const { origin, host } = new URL(phone.page.url());
  const status = async (headers: Record<string, string>) =>
    (await fetch(origin, { headers })).status;
  expect(await status({})).toBe(200);
  expect(await status({ Origin: "http://evil.example" })).toBe(403);
  expect(await status({ "Sec-Fetch-Site": "cross-site" })).toBe(403);
  const { WebSocket } = await import("ws");
  const opens = (from: string) =>
    new Promise((resolve) => {
      const socket = new WebSocket(`ws://${host}/phone`, { origin: from });
      socket.on("open", () => resolve(true)).on("error", () => resolve(false));
    });
  expect(await opens("http://evil.example")).toBe(false);
  expect(await opens(origin)).toBe(true);
});
