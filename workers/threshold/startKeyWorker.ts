/**
 * In a separate file, because phone builds replace it: their page contains the worker's code, see
 * buildPhonePages.ts.
 */
export const startKeyWorker = () =>
  new Worker(new URL('./keyWorker.ts', import.meta.url), { type: 'module' })
