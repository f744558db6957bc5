import { execFileSync } from "node:child_process";

/** Every browser test uses the same build of the page. */
export default function setup(): void {
  // In a process of its own: the test runner's environment asks for a development build.
  execFileSync(process.execPath, ["--import", "tsx", "scripts/build-web.ts"], {
    stdio: "inherit",
    env: { ...process.env, NODE_ENV: "production" },
  });
}
