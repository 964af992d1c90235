export type Frame = { type: string; [field: string]: unknown }

/** What a socket sent; a frame without a type when it makes no sense. */
export function parseFrame(text: unknown): Partial<Frame> {
  try {
    return Object(JSON.parse(String(text)))
  } catch {
    return {}
  }
}
