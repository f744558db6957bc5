import { randomBytes } from "node:crypto";
import { LOGIN_LINK } from "../src/foundation/protocol";
import type { Accounts } from "./Accounts";
import { ApiError } from "./ApiError";
import { createSignInLink } from "./createSignInLink";
import { aesJsonEncrypt } from "./crypto";
import type { JsonRecord } from "./json";
import { PAGE_STYLE } from "./pageStyle";
import { releaseNotesHtml } from "./releaseNotes";

export interface HtmlPage {
  html: string;
  /**
   * The nonce for the Content Security Policy. The browser blocks scripts and styles without it.
   */
  nonce: string;
}

/** Title and content of each static page, by path. */
const STATIC_PAGES: Record<string, [string, string]> = {
  "/": [
    "Talvoran",
    "This is the development server. The apps on the simulated phone connect to it.",
  ],
  "/terms": ["Terms of Service", "The terms of the production service are on its website."],
  "/privacy": [
    "Privacy Policy",
    "This server runs on your own computer. It recognizes your speech there, stores no recordings and sends no data to other computers.",
  ],
  "/open-source-licenses": [
    "Open-source licenses",
    "The libraries that Talvoran uses are listed in its package.json. Each library has its own license.",
  ],
  "/help": [
    "Help",
    "Tap the microphone, speak, and tap it again: your words appear in the text field. This server understands only English.",
  ],
  "/help/release-notes/android": ["What's new", releaseNotesHtml],
  "/help/release-notes/ios": ["What's new", releaseNotesHtml],
  "/downloads": ["Downloads", "The desktop apps are on the website of the production service."],
};

const SIGN_IN_PAGES = ["/login/google", "/login/email", "/login/apple"];

export function findPage(path: string, query: URLSearchParams): HtmlPage | null {
  if (SIGN_IN_PAGES.includes(path)) return renderSignInPage(path, query);
  const [title, content] = STATIC_PAGES[path] ?? [];
  if (!title) return null;
  const isSectionVisible = (section: string) => query.get(`no${section}`) !== "1";
  return renderPage(
    title,
    (isSectionVisible("Header") ? `<header>Talvoran</header>` : "") +
      `<main>${isSectionVisible("Title") ? `<h1>${title}</h1>` : ""}${content?.startsWith("<") ? content : `<p>${content}</p>`}</main>` +
      (isSectionVisible("Footer") ? `<footer>Development server</footer>` : ""),
  );
}

/** Handles the submitted sign-in form. Any e-mail address is accepted, without a password. */
export function handleSignInForm(accounts: Accounts, body: JsonRecord): { link: string } {
  const email = typeof body.email === "string" ? body.email.trim() : "";
  if (!/^[^\s@]+@[^\s@]+$/.test(email) || email.length > 254) {
    throw new ApiError(400, "Enter an e-mail address.");
  }
  // Return credentials only in a link to the Talvoran app.
  if (body.client_scheme !== LOGIN_LINK)
    throw new ApiError(400, "Only the Talvoran app can sign in here.");
  return { link: createSignInLink(accounts.signIn(email)) };
}

export function createAppMetadata(metadataKey: string): JsonRecord {
  return { data: aesJsonEncrypt({}, metadataKey) };
}

function renderSignInPage(path: string, query: URLSearchParams): HtmlPage {
  const signInRequest = {
    provider: path.slice("/login/".length),
    client_scheme: query.get("client_scheme"),
  };
  return renderPage(
    "Sign in",
    `<main>
      <h1>Sign in</h1>
      <p>Enter any address. No e-mail is sent to it.</p>
      <form novalidate>
        <input name="email" type="email" autocomplete="email"
          placeholder="you@example.com" aria-label="E-mail address">
        <button>Continue</button>
        <p role="alert"></p>
      </form>
    </main>`,
    `const signInRequest = ${JSON.stringify(signInRequest).replace(/</g, "\\u003c")};
    const form = document.querySelector("form");
    if (window.parent === window) form.email.focus();
    form.addEventListener("submit", async (event) => {
      event.preventDefault();
      const response = await fetch("/login/session", {
        method: "POST",
        headers: { "Content-Type": "application/json" },
        body: JSON.stringify({ ...signInRequest, email: form.email.value }),
      });
      const { data, message } = await response.json();
      if (!response.ok) return void (form.querySelector("[role=alert]").textContent = message);
      // An iframe can't open an app, so the parent page opens the link.
      if (window.parent === window) location.href = data.link;
      else notifyParent({ link: data.link });
    });`,
  );
}

/**
 * Sends the page's title and the sign-in link to the simulator. The simulator embeds the server's
 * pages in an iframe but can't read them, because they have another origin.
 */
const NOTIFY_PARENT_SCRIPT = `
  function notifyParent(message) {
    const parentUrl = new URL(document.referrer || location.href);
    if (/^(localhost|127\\.0\\.0\\.1|\\[::1\\])$/.test(parentUrl.hostname)) {
      window.parent.postMessage(message, parentUrl.origin);
    }
  }
  if (window.parent !== window) notifyParent({ title: document.title });`;

function renderPage(title: string, body: string, script = ""): HtmlPage {
  const nonce = randomBytes(16).toString("base64");
  const head = `<meta charset="utf-8"><meta name="viewport" content="width=device-width">`;
  const html = `<!doctype html><html lang="en"><head>${head}<title>${title}</title><style nonce="${nonce}">${PAGE_STYLE}</style></head><body>${body}<script nonce="${nonce}">${NOTIFY_PARENT_SCRIPT}${script}</script></body></html>`;
  return { html, nonce };
}
