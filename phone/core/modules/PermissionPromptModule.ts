import type { PermissionResult } from "../Permissions";
import type { Phone } from "../Phone";

/**
 * Asks the user for a permission. This is a separate module, because a call waits for earlier calls
 * to the same module, and this one waits for the user.
 */
export class PermissionPromptModule {
  constructor(private readonly phone: Phone) {}

  request(permission: string): Promise<PermissionResult> {
    return this.phone.permissions.request(permission);
  }
}
