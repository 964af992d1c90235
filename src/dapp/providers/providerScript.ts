import type { PageValues } from './page/pageValues'
import pageScript from './pageScript.json'

/** What a page of the browser runs before its own scripts. */
export const providerScript = (values: PageValues): string =>
  `(function (vxValues) {\n${pageScript}\n})(${JSON.stringify(values)});true;`
