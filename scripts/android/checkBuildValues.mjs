import readBuildValues from "../readBuildValues.cjs";

const HOST_OR_KEY_NAME = /_(HOST|URL|KEY)$/;

/**
 * Throws if a host, URL or key of a production build is missing or still has its development value.
 */
export function checkBuildValues() {
  const values = readBuildValues();
  // The apps also treat an empty `BUILD_ENV` as production.
  if ((values.BUILD_ENV || "prod") !== "prod") return;
  const development = readBuildValues("development.env", {});
  const missing = Object.entries(development)
    .filter(([name, value]) => HOST_OR_KEY_NAME.test(name) && value !== "")
    .filter(([name, value]) => !values[name] || values[name] === value)
    .map(([name]) => name);
  if (missing.length === 0) return;
  throw new Error(
    `A production build needs its own ${missing.join(", ")}. Set environment variables with these names, and don't use the values from development.env.`,
  );
}
