import { webHost } from '../../platform/settings'

export function chainChangeScript(chainId: number): string {
  const hex = JSON.stringify(`0x${chainId.toString(16)}`)
  return (
    `if(window.ethereum){ethereum.chainId=${hex};ethereum.networkVersion="${chainId}"}` +
    // Older sites only listen to "networkChanged".
    `if(window.__vxEmit){__vxEmit("chainChanged",${hex});__vxEmit("networkChanged","${chainId}")}true`
  )
}

/**
 * Returns a script that signs the user in on our own pages, or null for other sites. The script checks
 * the origin again, because the page may have navigated in the meantime.
 */
export function tokenScript(url: string, token: string): string | null {
  try {
    const page = new URL(url)
    const own = new URL(webHost)
    if (page.protocol !== own.protocol) return null
    if (page.host !== own.host && !page.host.endsWith(`.${own.host}`)) return null
    const origin = JSON.stringify(page.origin)
    return `if(location.origin===${origin})window.vexleyToken=${JSON.stringify(token)};true`
  } catch {
    return null // not a URL
  }
}

const widget = 'https://translate.google.com/translate_a/element.js'

/** Translates the page into Chinese with a public widget. Running it again restores the translation. */
export const translationScript = `(function () {
  function toChinese() {
    var choice = document.querySelector('.goog-te-combo');
    if (!choice) return false;
    choice.value = 'zh-CN';
    choice.dispatchEvent(new Event('change'));
    return true;
  }
  if (window.__vxTranslated) return toChinese();
  window.__vxTranslated = true;
  window.googleTranslateElementInit = function () {
    try {
      new google.translate.TranslateElement({ pageLanguage: 'auto', autoDisplay: false }, '__vx_gt');
    } catch (error) {}
    var looks = 0;
    var timer = setInterval(function () {
      looks += 1;
      if (toChinese() || looks >= 26) clearInterval(timer);
    }, 300);
  };
  var place = document.createElement('div');
  place.id = '__vx_gt';
  place.style.display = 'none';
  document.body.appendChild(place);
  var script = document.createElement('script');
  script.src = ${JSON.stringify(`${widget}?cb=googleTranslateElementInit`)};
  document.body.appendChild(script);
})();true`
