/** Releases a temporary file, which is a blob URL in browsers. */
export function discardFile(uri: string): void {
  if (uri.startsWith('blob:')) URL.revokeObjectURL(uri)
}
