/** CSS of the server's pages. They are always light, to match the main app that displays them. */
export const PAGE_STYLE = `
  :root { color-scheme: light; font: 16px/1.5 Roboto, system-ui, sans-serif; color: #111; }
  body { max-width: 28rem; margin: 0 auto; padding: 28px 24px; }
  header, footer { color: #737373; font-size: 14px; }
  h1 { margin: 12px 0 8px; font-size: 26px; line-height: 1.2; letter-spacing: -.01em; }
  p { margin: 0 0 20px; color: #525252; }
  input, button { box-sizing: border-box; width: 100%; height: 52px; padding: 0 18px; font: inherit;
    border: 1px solid #dcdbdb; border-radius: 16px; }
  input:focus { outline: 2px solid #111; outline-offset: -1px; }
  button { margin: 12px 0; border: 0; background: #111; color: #fff; font-weight: 500; }
  [role=alert] { color: #dc2626; }
  .notes { display: grid; gap: 24px; margin: 24px 0; padding: 0; list-style: none; }
  .notes li { display: flex; gap: 16px; align-items: center; }
  .notes svg { flex: none; width: 56px; }
  .notes h2 { margin: 0 0 2px; font-size: 17px; line-height: 1.3; }
  .notes p { margin: 0; font-size: 15px; line-height: 1.4; }`;
