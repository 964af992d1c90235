import { vi } from 'vitest'

// Test files share processes, so that libraries load only once. This resets our own modules, the
// clock and globals before each file.
vi.useRealTimers()
vi.restoreAllMocks()
vi.unstubAllGlobals()
vi.unstubAllEnvs()
vi.resetModules()
