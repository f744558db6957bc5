import type { AssetData } from "metro";

export declare function copyResources(assets: readonly AssetData[], folder: string): void;
export declare function writeKeepList(assets: readonly AssetData[], folder: string): void;
export declare function checkResources(script: string, folder: string): void;
