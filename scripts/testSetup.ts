import { vi } from 'vitest'

// The rules share their processes, so that libraries are loaded once for many files. What a file
// made of our own modules, the clock and the surroundings ends with it.
vi.useRealTimers()
vi.restoreAllMocks()
vi.unstubAllGlobals()
vi.unstubAllEnvs()
vi.resetModules()
