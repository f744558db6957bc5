import { arch, availableParallelism } from "node:os";
import type { AppName, Emit } from "../contract";
import { ModuleRegistry } from "../core/ModuleRegistry";
import type { NodeBackend } from "../core/Phone";
import type { DataFolder } from "./DataFolder";
import { AudioFilesModule } from "./modules/AudioFilesModule";
import { DatabaseModule } from "./modules/DatabaseModule";
import { DiskModule } from "./modules/DiskModule";
import { FileSystemModule } from "./modules/FileSystemModule";
import { NetworkModule } from "./modules/NetworkModule";
import { NotificationBus, NotificationBusModule } from "./modules/NotificationBusModule";
import { RimeEngineModule } from "./modules/RimeEngineModule";
import { StorageModule } from "./modules/StorageModule";

/** Provides the native modules that need Node, and runs them in the current process. */
export class LocalBackend implements NodeBackend {
  readonly architecture = arch();
  readonly processorCount = availableParallelism();
  readonly #bus = new NotificationBus();

  /** After a reset, `seedPhone` stores the initial data, such as the demo account. */
  constructor(
    readonly data: DataFolder,
    private readonly seedPhone: () => Promise<void> = async () => {},
  ) {}

  async reset(forNewUser: boolean): Promise<void> {
    this.data.clear(forNewUser);
    await this.seedPhone();
  }

  get deviceId(): string {
    return this.data.deviceId;
  }

  connect(_app: AppName, emit: Emit): ModuleRegistry {
    return new ModuleRegistry(
      {
        StorageModule: () => new StorageModule(this.data),
        NotificationBusModule: (send) => new NotificationBusModule(this.#bus, send),
        FileSystemModule: () => new FileSystemModule(this.data),
        AudioFilesModule: () => new AudioFilesModule(this.data),
        DiskModule: () => new DiskModule(this.data),
        DatabaseModule: () => new DatabaseModule(this.data),
        NetworkModule: (send) => new NetworkModule(this.data, send),
        RimeEngineModule: () => new RimeEngineModule(),
      },
      emit,
    );
  }
}
