/** A refusal whose message the app shows; `message` is the Chinese source text. */
export class ServiceError extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly code?: string | number,
  ) {
    super(message)
  }
}
