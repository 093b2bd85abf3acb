export interface PickedDocument {
  name: string | null;
  mimeType: string | null;
  /** In bytes. */
  size: number | null;
  /** Gives the address of a copy in the cache folder, which belongs to who asked for it. */
  copy(): Promise<string>;
}
