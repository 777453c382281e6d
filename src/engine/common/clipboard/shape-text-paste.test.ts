/*
 * Checks that `flattenLinks` changes the parsed tree in place: the link's own bold stays, its
 * color and the nested italics are dropped, and escaped angle brackets remain text.
 */
import { expect, test } from 'vitest'
import { readHtml } from './html/read-html'
import { flattenLinks } from './shape-text-paste'

test('flattenLinks replaces links with their text in the same weight, without reading that text as HTML', () => {
  const html = readHtml(
    '<p>a <a href="http://b.example/" style="font-weight:bold;color:red"><i>&lt;b&gt;</i> c</a></p>',
  )!
  flattenLinks(html)
  expect([html.find('a'), html.find('i')]).toEqual([undefined, undefined])
  expect([html.innerText, html.find('span')?.attribute('style')]).toEqual([
    'a <b> c',
    'text-decoration:none;font-style:normal;font-weight:bold',
  ])
})
