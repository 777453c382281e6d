/*
 * Checks the text that `asClassicPage` returns, without running a build: the order of scripts and
 * styles, and the files that a page preloads.
 */
import { expect, test } from 'vitest'
import { asClassicPage } from './bundle.ts'

test('deferred scripts come after the styles and after an inline script that waits for the styles', () => {
  const page = `<html>
  <head>
    <title></title>
    <script>start</script>
    <script type="module" crossorigin src="page.js"></script>
    <link rel="stylesheet" crossorigin href="page.css">
  </head>
</html>`
  expect(asClassicPage(page, 'page.html', []).match(/<(script|link).*/g)).toEqual([
    '<script>start</script>',
    '<link rel="stylesheet" href="page.css">',
    '<script>0</script>',
    '<script defer src="page.js"></script>',
  ])
})

test.each([
  ['with a single script', undefined, ['assets/font.wasm', 'assets/later.wasm']],
  ['with scripts that load later', 'new URL("../assets/font.wasm")', ['assets/font.wasm']],
])('a page %s preloads the files that it needs at the start', (_kind, startCode, addresses) => {
  const files = ['page.js', 'assets/font.wasm', 'assets/later.wasm']
  // Without start code every `.wasm` file counts as needed. Otherwise its base name must occur in
  // the code, which is true only of `font.wasm`. The preloading script is inserted after
  // `</title>`, so the page needs a title.
  const page = asClassicPage('<title></title>', 'page.html', files, startCode)
  expect(page).toContain(`of ${JSON.stringify(addresses)}`)
})
