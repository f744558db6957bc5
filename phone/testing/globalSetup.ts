import { prepareSchemas } from "../process/composing/prepareSchemas";

/**
 * Builds librime's dictionaries once before all tests. Otherwise, the first test that needs them
 * would have to wait.
 */
export default async function setUp(): Promise<void> {
  await prepareSchemas();
}
