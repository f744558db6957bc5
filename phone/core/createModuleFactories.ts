import type { AppName } from "../contract";
import type { ModuleFactory } from "./ModuleRegistry";
import { AlertModule } from "./modules/AlertModule";
import { AppHelperModule } from "./modules/AppHelperModule";
import { AppLaunchModule } from "./modules/AppLaunchModule";
import { ClipboardModule } from "./modules/ClipboardModule";
import { DeviceInfoModule } from "./modules/DeviceInfoModule";
import { ErrorReportingModule } from "./modules/ErrorReportingModule";
import { FileShareModule } from "./modules/FileShareModule";
import { HapticsModule } from "./modules/HapticsModule";
import { InAppBrowserModule } from "./modules/InAppBrowserModule";
import { InstallAttributionModule } from "./modules/InstallAttributionModule";
import { KeyboardServiceModule } from "./modules/KeyboardServiceModule";
import { KeyboardStatusModule } from "./modules/KeyboardStatusModule";
import { LocaleModule } from "./modules/LocaleModule";
import { NotificationPermissionModule } from "./modules/NotificationPermissionModule";
import { PermissionPromptModule } from "./modules/PermissionPromptModule";
import { PictureInPictureModule } from "./modules/PictureInPictureModule";
import { QVAudioRecorderModule } from "./modules/QVAudioRecorderModule";
import { ReachabilityModule } from "./modules/ReachabilityModule";
import { StoreReviewModule } from "./modules/StoreReviewModule";
import { SystemModule } from "./modules/SystemModule";
import type { BackendModules, Phone } from "./Phone";

/**
 * Returns factories for an app's native modules that don't need the Node process, by module name.
 */
export function createModuleFactories(
  phone: Phone,
  app: AppName,
  backendModules: BackendModules,
): Record<string, ModuleFactory> {
  const sharedFactories: Record<string, ModuleFactory> = {
    SystemModule: () => new SystemModule(phone, app),
    AlertModule: () => new AlertModule(phone),
    AppHelperModule: () => new AppHelperModule(phone),
    DeviceInfoModule: () => new DeviceInfoModule(phone),
    ErrorReportingModule: () => new ErrorReportingModule(),
    HapticsModule: () => new HapticsModule(phone),
    KeyboardStatusModule: () => new KeyboardStatusModule(phone),
    LocaleModule: () => new LocaleModule(phone),
    PermissionPromptModule: () => new PermissionPromptModule(phone),
    QVAudioRecorderModule: (emit) => new QVAudioRecorderModule(phone, backendModules, emit),
    ReachabilityModule: (emit) => new ReachabilityModule(phone.settings, emit),
  };
  if (app === "keyboard") {
    return { ...sharedFactories, KeyboardServiceModule: () => new KeyboardServiceModule(phone) };
  }
  return {
    ...sharedFactories,
    AppLaunchModule: () => new AppLaunchModule(phone),
    ClipboardModule: () => new ClipboardModule(phone),
    FileShareModule: () => new FileShareModule(phone, backendModules),
    InAppBrowserModule: () => new InAppBrowserModule(phone),
    InstallAttributionModule: () => new InstallAttributionModule(phone),
    NotificationPermissionModule: () => new NotificationPermissionModule(phone),
    PictureInPictureModule: () => new PictureInPictureModule(phone),
    StoreReviewModule: () => new StoreReviewModule(phone),
  };
}
