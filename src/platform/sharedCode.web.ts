/**
 * What several later screens share lies in a file that the page names but does not start with, see
 * scripts/prepare.js. It comes before the code of the first of them: that would fail without it.
 */
const file = document.querySelector<HTMLMetaElement>('meta[name="shared-code"]')?.content
const bundler = globalThis as { __loadBundleAsync?(path: string): Promise<void> }
const load = bundler.__loadBundleAsync

if (file && load) {
  bundler.__loadBundleAsync = async (path) => {
    await load(file)
    await load(path)
  }
}
