/** Makes font files available under their face's name. Fails when one cannot be had. */
export type LoadFonts = (faces: Record<string, number>) => Promise<void>
