/**
 * Draws a simple icon for a host, whose color depends only on the name.
 */
const colors = ['#3d5afe', '#00897b', '#d81b60', '#f4511e', '#6d4c41', '#5e35b1', '#0277bd']

/** Returns an SVG icon with the first letter of a site's name. */
export function siteLogo(host: string): string {
  const name = host.replace(/^(www|app)\./, '')
  const letter = /[a-z0-9]/i.exec(name)?.[0].toUpperCase() ?? '?'
  // Adds the character codes: "a.b" gives 97 + 46 + 98 = 241, and 241 % 7 picks the color at index
  // 3.
  const sum = [...name].reduce((total, one) => total + one.charCodeAt(0), 0)
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64"><rect width="64" height="64" ` +
    `fill="${colors[sum % colors.length]}"/><text x="32" y="43" font-family="sans-serif" ` +
    `font-size="32" font-weight="700" fill="#fff" text-anchor="middle">${letter}</text></svg>`
  )
}
