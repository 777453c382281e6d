/** Fetches the pages of the editors with their scripts and styles, so that an editor opens from the cache later. */

for (const folder of ['documenteditor', 'spreadsheeteditor', 'presentationeditor', 'pdfeditor']) {
  // What cannot be fetched now is fetched when it is needed.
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
