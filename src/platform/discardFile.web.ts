/** Lets go of a temporary file: here it is an address in memory. */
export function discardFile(uri: string): void {
  if (uri.startsWith('blob:')) URL.revokeObjectURL(uri)
}
