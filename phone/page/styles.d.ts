/** Takes effect by being imported. */
declare module "*.css";
