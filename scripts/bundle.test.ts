import { expect, test } from 'vitest'
import { asClassicPage } from './bundle.ts'

test('a script that a page defers stands behind the styles, and behind one that waits for them', () => {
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
  ['that has all in one script', undefined, ['assets/font.wasm', 'assets/later.wasm']],
  ['whose other scripts come later', 'new URL("../assets/font.wasm")', ['assets/font.wasm']],
])('a page %s begins to fetch what its start asks for', (_kind, startCode, addresses) => {
  const files = ['page.js', 'assets/font.wasm', 'assets/later.wasm']
  const page = asClassicPage('<title></title>', 'page.html', files, startCode)
  expect(page).toContain(`of ${JSON.stringify(addresses)}`)
})
