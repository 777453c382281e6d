/** What frames of plugins may do: everything but leading the page around them elsewhere. */
export const pluginSandbox =
  'allow-scripts allow-same-origin allow-forms allow-modals allow-downloads allow-popups allow-popups-to-escape-sandbox'

/** An empty address is none: it would be the editor's own. */
export function isWebPage(address: string): boolean {
  try {
    const { protocol } = new URL(address, document.baseURI)
    return address !== '' && (protocol === 'https:' || protocol === 'http:')
  } catch {
    return false
  }
}
