/*
 * Checks the pull reader through the items it returns, through single attribute reads, through
 * walks over children and by cutting a text at each length. The helper `items` runs a reader to
 * its end and renders the result as one string, which the table and the truncation test compare.
 */
import { expect, test } from 'vitest'
import { XmlItem, XmlPullReader } from './xml-pull-reader'

/**
 * Returns all items of an XML text as one line, with "(empty)" after empty elements and "…" at the end of an incomplete
 * text.
 */
function items(source: string): string {
  const reader = new XmlPullReader(source)
  const found: string[] = []
  for (let item = reader.next(); item !== XmlItem.Finished; item = reader.next()) {
    if (item === XmlItem.Text) found.push(`"${reader.text}"`)
    else if (item === XmlItem.ElementEnd) found.push(`/${reader.name}`)
    else {
      // The attributes must be read before `isEmptyElement`, because the reader learns of "/>"
      // only when it passes the end of the start tag. `readAttributes` puts the element's name
      // back, so `reader.name` is still right below.
      const attributes = [...reader.readAttributes()].map(([name, value]) => ` ${name}=${value}`)
      found.push(`${reader.name}${attributes.join('')}${reader.isEmptyElement ? ' (empty)' : ''}`)
    }
  }
  return `${found.join(' ')}${reader.isComplete ? '' : ' …'}`
}

/**
 * The "]>" in the quoted value, the comment and the instruction must not end the document type,
 * and the apostrophe in the comment must not open a quoted value.
 */
const documentType = `<!DOCTYPE a [ <!ENTITY e "]>"> <!-- it's ]> --> <?p ' ]>?> ]>`

test.each([
  ['<a><b/>text<b>1</b></a>', 'a b (empty) /b "text" b "1" /b /a'],
  [`<a x="1" y='2"' z = "/>"\n/>`, `a x=1 y=2" z=/> (empty) /a`],
  ['<a x="1" x="2"></a >', 'a x=2 /a'],
  ['<a>1 &amp; <![CDATA[2 &amp; <b>]]><!-- > --> 3</a>', 'a "1 &amp; 2 &amp;amp; <b> 3" /a'],
  [`\ufeff<?xml version="1.0"?>\n${documentType}\n<a>&e;</a>\n`, 'a "&e;" /a'],
  ['<a><b></a>', 'a b …'],
  ['<a></a></a>', 'a /a …'],
  ['<a></a>\n<!-- b -->\n', 'a /a'],
  ['<a></a>b', 'a /a …'],
  ['<a></a>b<!-- c -->', 'a /a …'],
  ['<a></a><![CDATA[b]]>', 'a /a …'],
  ['<a>< b/></a>', 'a …'],
  ['<a><b x=1"/><b x="1"/></a>', 'a b …'],
  ['<a><b<b x="1"/></a>', 'a b …'],
  ['no XML', ' …'],
])('reads %j as the items %j', (source, expected) => {
  expect(items(source)).toBe(expected)
})

test('readAttribute reads one attribute at a time and then ends the start tag', () => {
  const reader = new XmlPullReader(`<a one="1" two='2'/>`)
  reader.next()
  const read = () => [reader.readAttribute(), reader.name, reader.text, reader.inStartTag]
  expect([read(), read()]).toEqual([
    [true, 'one', '1', true],
    [true, 'two', '2', true],
  ])
  // The read that finds no further attribute is the one that passes "/>", so both flags change
  // here.
  expect([reader.readAttribute(), reader.inStartTag, reader.isEmptyElement]).toEqual([false, false, true])
})

test('nextChild finds the next child however much of the previous one was read', () => {
  const reader = new XmlPullReader('<a><b><c/><d>x</d></b>text<e/><f><g/></f></a><h/>')
  reader.nextChild(0)
  const { depth } = reader
  const children: string[] = []
  while (reader.nextChild(depth)) {
    children.push(reader.name)
    const savedReader = reader.save()
    // This stops at the start of c, at depth 3. The next call with depth 1 passes the rest of b,
    // since only a start at depth 2 counts.
    if (reader.name === 'b') reader.nextChild(reader.depth)
    if (reader.name === 'f') {
      expect(reader.skipElement()).toBe(true)
      // Back at the start of f, which is open again, so the loop has to pass g by itself.
      reader.restore(savedReader)
    }
    if (reader.name === 'e') reader.skipElement()
  }
  expect(children).toEqual(['b', 'e', 'f'])
  expect([reader.nextChild(0), reader.name]).toEqual([true, 'h'])
})

test('reads a text that is cut off anywhere to its end and reports it as incomplete', () => {
  const source = `<?xml version="1.0"?>${documentType}<a x="1"><b y='2'/><!-- c --><![CDATA[d]]>e</a>`
  // The longest cut lacks only the final ">", and the shortest is an empty text.
  for (let length = 0; length < source.length; length++) {
    expect(items(source.slice(0, length)), source.slice(0, length)).toMatch(/…$/)
  }
  expect(items(source)).toBe('a x=1 b y=2 (empty) /b "de" /a')
})
