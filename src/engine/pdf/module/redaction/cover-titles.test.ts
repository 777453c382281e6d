/*
 * Blacks out selected words in small PDF files built in memory, then checks that the same words
 * disappear from the outline, the properties and the private data. Each test opens the saved bytes
 * in an editor, selects glyphs on the first page and reads the outline back. The first test also
 * saves the result, reads it with pdf.js and again with the editor, and finally undoes everything.
 */
import { PDFDict, PDFName, PDFString } from '@cantoo/pdf-lib'
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../../common/base/reset-engine'
import { openInEditor } from '../../annotations/annotated-file.test-model'
import { addLink, addOutline, contentOf, pdfOf } from '../pdf-files.test-model'

beforeEach(resetEngine)

/** Returns the titles of the outline and the properties of a file, as another library reads them. */
async function titlesOf(data: Uint8Array) {
  // pdf.js can take over the buffer that it gets, so it receives a copy. The test reads the same
  // bytes again afterwards.
  const loading = getDocument({ data: new Uint8Array(data), verbosity: 0 })
  const file = await loading.promise
  const [outline, { info, metadata }] = [await file.getOutline(), await file.getMetadata()]
  await loading.destroy()
  const { Title, Subject } = info as Record<string, string>
  return { outline: outline.map(({ title }) => title), info: [Title, Subject], described: metadata?.get('dc:title') }
}

test('words that were blacked out are gone from the outline and the properties of the file, until undo', async () => {
  const file = await pdfOf({ lines: ['2 Secret ZEBRA & end', 'The price'] }, { lines: ['ZEBRA here'] })
  const { context, catalog } = file
  const [first, second] = file.getPages().map(({ ref }) => context.obj([ref, PDFName.of('Fit')]))
  const name = PDFString.of('secret-zebra')
  // The four entries differ in how they lead to a page: directly to the first, by name to the
  // first, directly to the second, and not at all.
  addOutline(file, [['2 Secret ZEBRA & end', first], ['Named ZEBRA', name], ['ZEBRA here', second], ['Nowhere, Zebra']])
  catalog.set(PDFName.of('Names'), context.obj({ Dests: { Names: [name, first!] } }))
  addLink(file.getPage(1), [10, 10, 50, 50], file.getPage(0))
  // The link now uses the name that contains the word, so it must still find its page once that
  // name is gone.
  context.lookup(file.getPage(1).node.Annots()!.get(0), PDFDict).set(PDFName.of('Dest'), name)
  file.setTitle('2 Secret ZEBRA & end')
  file.setSubject('The price')
  // The word is in an attribute, a title with an escaped "&", a thumbnail and a comment, which
  // `coverXml` handles differently.
  const xml = `<?xpacket begin="" id="W5M0"?><rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#">
    <rdf:Description rdf:about="" xmlns:dc="http://purl.org/dc/elements/1.1/" dc:source='zebra.doc'>
    <dc:title><rdf:Alt><rdf:li xml:lang="x-default">2 Secret ZEBRA &amp; end</rdf:li></rdf:Alt></dc:title>
    <xmp:Thumbnails><rdf:Alt><rdf:li xmpGImg:image="pictureOfZebra"/></rdf:Alt></xmp:Thumbnails>
    </rdf:Description></rdf:RDF><!-- zebra --><?xpacket end="w"?>`
  catalog.set(PDFName.of('PieceInfo'), context.obj({ Writer: { Private: PDFString.of('zebra') } }))
  catalog.set(PDFName.of('Metadata'), context.register(context.flateStream(xml, { Type: 'Metadata', Subtype: 'XML' })))
  const bytes = new Uint8Array(await file.save())
  const editor = await openInEditor(bytes)
  const { viewer } = editor
  const shown = () => editor.zyl_getOutline().map(({ text }) => text)
  const before = shown()
  const told: number[] = []
  viewer.on('onStructure', ({ length }) => told.push(length))

  viewer.file!.readText(0)
  // The end is exclusive: "2 Secret " fills glyphs 0 to 8, so 9 to 14 selects just "ZEBRA".
  viewer.file!.select({ start: { page: 0, line: 0, glyph: 9 }, end: { page: 0, line: 0, glyph: 14 } })
  expect(await editor.zyl_blackOutSelected()).toBe(true)
  const outline = ['2 Secret █████ & end', 'Named █████', 'ZEBRA here', 'Nowhere, █████']
  expect([shown(), told]).toEqual([outline, [4]])
  const saved = await editor.writeFile()
  expect(await titlesOf(saved)).toEqual({ outline, info: [outline[0], 'The price'], described: outline[0] })
  const content = await contentOf(saved)
  // Only "ZEBRA here" may remain, because the second page still shows it.
  expect(content).not.toMatch(/zebra(?! here)/i)
  const again = await openInEditor(saved)
  // The named entry still leads to page 0, although its name was covered.
  expect(again.viewer.outline.map(({ destination }) => destination?.page)).toEqual([0, 0, 1, undefined])
  const { module } = again.viewer.file!
  expect(module.getPageLinks(1)[0]!.destination!.page).toBe(0)

  editor.zyl_undo()
  expect(shown()).toEqual(before)
  expect(await editor.writeFile()).toEqual(bytes)
})

test('a bookmark to another page keeps only blacked-out words that this page shows', async () => {
  const file = await pdfOf({ lines: ['Chapter 5 Zebra'] }, { lines: ['Chapter 5', 'Report'] })
  const target = file.context.obj([file.getPage(1).ref, PDFName.of('Fit')])
  addOutline(file, [
    ['Chapter 5', target],
    ['Zebra report', target],
  ])
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const { viewer } = editor
  viewer.file!.readText(0)
  viewer.file!.select({ start: { page: 0, line: 0, glyph: 0 }, end: { page: 0, line: 0, glyph: 15 } })
  await editor.zyl_blackOutSelected()
  // The second page shows "Chapter 5" itself, so that title stays. It doesn't show "Zebra", which
  // is therefore hidden.
  expect(editor.zyl_getOutline().map(({ text }) => text)).toEqual(['Chapter 5', '█████ report'])
})
