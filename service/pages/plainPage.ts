/** Returns a text page. The body is HTML. */
export const plainPage = (lang: 'zh' | 'en', title: string, body: string) => `<!doctype html>
<html lang="${lang}">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title} · Zelvian</title>
<style>
  :root { color-scheme: light dark; font: 16px/1.7 system-ui, sans-serif }
  body { max-width: 40rem; margin: 0 auto; padding: 2.5rem 1.25rem }
  h1 { font-size: 1.6rem; line-height: 1.3 }
  dt { margin-top: 1rem; opacity: 0.7 }
  dd { margin: 0; overflow-wrap: anywhere }
</style>
<h1>${title}</h1>
${body}
</html>
`
