/**
 * Loads the pages of all editors with their scripts and styles into the cache, so that an editor opens faster later.
 */

for (const folder of ['documenteditor', 'spreadsheeteditor', 'presentationeditor', 'pdfeditor']) {
  // Files that can't be loaded now are loaded when they are needed.
  fetchWithScripts(`../../${folder}/mobile/index.html`).catch(() => {})
}

async function fetchWithScripts(path: string): Promise<void> {
  const response = await fetch(path)
  if (!response.ok) return
  const page = new DOMParser().parseFromString(await response.text(), 'text/html')
  const files = Array.from(page.querySelectorAll('script[src], link[rel="stylesheet"]'), element =>
    element.getAttribute(element.localName === 'script' ? 'src' : 'href'),
  )
  await Promise.all(files.map(file => fetch(new URL(file ?? '', response.url))))
}
