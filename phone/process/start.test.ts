import { spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { expect, it } from "vitest";
import { TestPhone } from "../testing/TestPhone";

/**
 * Returns environment variables with free ports and temporary folders, so that the test doesn't
 * affect the developer's own simulator.
 */
const createTestEnvironment = () => ({
  ...process.env,
  PORT: "0",
  PHONE_DATA_DIR: new TestPhone().folder,
  TALVORAN_SERVER_PORT: "0",
  TALVORAN_SERVER_DATA_DIR: new TestPhone().folder,
});

it("the simulator exits when its parent npm process is killed", async () => {
  const npm = spawn("npm", ["start"], {
    env: createTestEnvironment(),
    stdio: ["ignore", "pipe", "inherit"],
  });
  await new Promise<void>((resolve) => {
    npm.stdout.on("data", (text) => String(text).includes("Starting the phone") && resolve());
  });
  npm.kill();
  // Wait for "close", because it is emitted only after all processes that could write to the output
  // have exited.
  await once(npm, "close");
});

/**
 * Shell command that mounts a full disk on the folder `$0`. Other processes can't see the mount,
 * and it disappears when the command ends.
 */
const MOUNT_FULL_DISK =
  'mount -t tmpfs -o size=64k tmpfs "$0" && mkdir "$0/storage" && head -c 64k /dev/zero > "$0/storage/zeros"';
const canMount =
  spawnSync("unshare", ["-rm", "mount", "-t", "tmpfs", "tmpfs", "/tmp"]).status === 0;

it.skipIf(!canMount).each(["PHONE_DATA_DIR", "TALVORAN_SERVER_DATA_DIR"] as const)(
  'the simulator prints a "disk full" error at startup if there is no space left in %s',
  (name) => {
    const env = createTestEnvironment();
    const script = `${MOUNT_FULL_DISK}; exec node --import tsx phone/process/main.ts`;
    const { status, stderr } = spawnSync("unshare", ["-rm", "sh", "-c", script, env[name]], {
      env,
      encoding: "utf8",
    });
    expect(stderr).toMatch(/^The disk is full.*\n$/);
    expect(status).toBe(1);
  },
);
