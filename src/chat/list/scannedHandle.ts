/** The handle in a scanned text, with or without its @. Nothing for an address or anything longer. */
export function scannedHandle(text: string): string | null {
  const handle = text.trim().match(/^@?(\w{2,32})$/)?.[1]
  return handle && !/^0x/i.test(handle) ? handle : null
}
