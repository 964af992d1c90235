import type { PageValues } from './page/pageValues'
import pageScript from './pageScript.json'

/**
 * What a page of the browser runs before its own scripts. A second run leaves at once: by then the
 * page may have replaced the functions that the script calls. Strict code hides its values from them.
 */
export const providerScript = (values: PageValues): string =>
  `(function (vxValues) {
"use strict";
if (window.__vxInjected) return;
Object.defineProperty(window, "__vxInjected", { value: true });
${pageScript}
})(${JSON.stringify(values)});true;`
