/** Downloads a file. */
export async function saveAs(fileUri: string, name: string) {
  const response = await fetch(fileUri)
  if (!response.ok) throw new Error(`the file answered ${response.status}`)
  const address = URL.createObjectURL(await response.blob())
  const link = document.createElement('a')
  link.href = address
  link.download = name
  link.click()
  // The browser may still be reading the blob after the click returns, so revoking at once could
  // break the download.
  setTimeout(() => URL.revokeObjectURL(address), 10_000)
}
