import type { PermissionResult } from "../Permissions";
import type { Phone } from "../Phone";

/**
 * Asks the user for a permission. This is a separate module, because the call waits for the user
 * and would block later calls to the same module.
 */
export class PermissionPromptModule {
  constructor(private readonly phone: Phone) {}

  request(permission: string): Promise<PermissionResult> {
    return this.phone.permissions.request(permission);
  }
}
