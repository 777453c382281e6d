/** Permissions of plugin frames. A plugin can't send the surrounding page to another address. */
export const pluginSandbox =
  'allow-scripts allow-same-origin allow-forms allow-modals allow-downloads allow-popups allow-popups-to-escape-sandbox'

/** Whether an address leads to a web page. An empty address doesn't, because it would open the editor's own page. */
export function isWebPage(address: string): boolean {
  try {
    const { protocol } = new URL(address, document.baseURI)
    return address !== '' && (protocol === 'https:' || protocol === 'http:')
  } catch {
    return false
  }
}
