import type { PageValues } from './page/pageValues'
import pageScript from './pageScript.json'

/**
 * The injected provider (EIP-1193): returns the script that runs before a page's own scripts. It runs only once, because the page may
 * later have replaced functions that it calls. Strict mode prevents these from reading its values
 * through `caller`.
 */
export const providerScript = (values: PageValues): string =>
  `(function (vxValues) {
"use strict";
if (window.__vxInjected) return;
Object.defineProperty(window, "__vxInjected", { value: true });
${pageScript}
})(${JSON.stringify(values)});true;`
