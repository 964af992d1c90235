/** Looks a text up by its words for this kind of phone, when there are some. */
export type OwnWords = (
  source: string,
  lookUp: (source: string) => string | undefined,
) => string | undefined
