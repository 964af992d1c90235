/** Returns the handle in a scanned text, with or without "@", or null for any other text. */
export function scannedHandle(text: string): string | null {
  const handle = text.trim().match(/^@?(\w{2,32})$/)?.[1]
  return handle && !/^0x/i.test(handle) ? handle : null
}
