/**
 * Holds one notice, which names nobody and so needs no placeholder.
 */
export const packetService: Record<string, string> = {
  有人领到了红包: 'Someone opened the red packet',
}
