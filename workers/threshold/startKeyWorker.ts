/** In its own file: a page that comes as one text has its worker inside, see buildPhonePages.ts. */
export const startKeyWorker = () =>
  new Worker(new URL('./keyWorker.ts', import.meta.url), { type: 'module' })
