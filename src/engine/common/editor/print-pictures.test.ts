/*
 * Prints small command streams through `printStream` and inspects the HTML page behind the blob
 * address that the event delivers. The canvases really paint, but their `toBlob` is replaced by a
 * function that chooses the picture, or null, from the width in pixels.
 */
import { resolveObjectURL } from 'node:buffer'
import { createCanvas } from '@napi-rs/canvas'
import { expect, test } from 'vitest'
import { platform } from '../base/platform'
import { DocumentRenderer } from '../graphics/command-stream/document-renderer'
import { EventRegistry } from './event-registry'
import { printStream } from './print-pictures'

function createCanvases(pictureOf: (width: number) => Blob | null): void {
  platform.createCanvas = (width, height) => {
    const toBlob = (done: (picture: Blob | null) => void): void => done(pictureOf(width))
    return Object.assign(createCanvas(width, height), { toBlob }) as unknown as HTMLCanvasElement
  }
}

test('the print page has a picture of each page that has a size, and shows the title as plain text', async () => {
  createCanvases(width => new Blob([`${width}`]))
  const renderer = new DocumentRenderer()
  renderer.writeStrings({ title: '</title><script>alert(1)</script>' })
  // The page of width 0 gets no picture, so three pages lead to two images.
  for (const width of [100, 0, 200]) {
    renderer.beginPage(width, 50)
    renderer.endPage()
  }
  const editor = new EventRegistry()
  const addresses: string[] = []
  editor.zyl_registerCallback('zyl_onPrintUrl', address => addresses.push(address))
  await printStream(editor, renderer.stream.getData())
  const html = await resolveObjectURL(addresses[0]!)!.text()
  expect(html).not.toContain('<script')
  expect([...html.matchAll(/<img .*width: (\d+)mm; height: (\d+)mm/g)].map(([, ...size]) => size.join())).toEqual([
    '100,50',
    '200,50',
  ])
  // A second successful print revokes the addresses of the first, so only the newer one still
  // resolves.
  await printStream(editor, renderer.stream.getData())
  expect(addresses.map(address => resolveObjectURL(address) !== undefined)).toEqual([false, true])
})

test("printing fails if a page can't be painted, and keeps the previous print", async () => {
  const renderer = new DocumentRenderer()
  for (const width of [100, 200]) {
    renderer.beginPage(width, 50)
    renderer.endPage()
  }
  const editor = new EventRegistry()
  const addresses: string[] = []
  editor.zyl_registerCallback('zyl_onPrintUrl', address => addresses.push(address))
  createCanvases(width => new Blob([`${width}`]))
  await printStream(editor, renderer.stream.getData())
  // At 200 dots per inch, 100 mm become 787 pixels and 200 mm become 1574. The first page
  // therefore gets a picture and the second gets null, so printing fails when one picture is
  // already stored.
  createCanvases(width => (width < 1000 ? new Blob([`${width}`]) : null))
  await expect(printStream(editor, renderer.stream.getData())).rejects.toThrow('no memory')
  // The failed print raised no event, so the only address is that of the first print.
  expect(addresses.map(address => resolveObjectURL(address) !== undefined)).toEqual([true])
})
