/** A video of the app. The import returns a number on devices, and a URL in the simulator. */
declare module "*.webm" {
  const source: string | number;
  export default source;
}
/** An image of the app. `Image` accepts the imported value as its source. */
declare module "*.png" {
  const source: number;
  export default source;
}
declare module "*.webp" {
  const source: number;
  export default source;
}
/** Style sheets have no exports. */
declare module "*.css";
