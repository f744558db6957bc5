export declare function checkBuildValues(): void;
