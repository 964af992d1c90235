import type { LiveService } from './liveService.types'

/** Browsers let a page with sound go on by themselves. */
export const liveService: LiveService | null = null
