/*
 * Feeds short pieces of HTML through the paste conversion and checks the paragraphs, lists,
 * tables, comments and pictures that come out. Many cases go through `read`, which parses and
 * converts with fixed options, and then through `describe`, which flattens the result to one line
 * of text. Tests that need the parsed tree, other pictures or their own `createPicture` call
 * `readHtml` and the converter themselves. Two tests replace global state, the `native` object or
 * `platform.fetchBytes` with the timers, and put it back in `finally`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { NeedsCode } from '../../base/needs-code'
import { platform } from '../../base/platform'
import { resetEngine } from '../../base/reset-engine'
import type { BlockElement } from '../../../word/text/block-element'
import { BreakKind } from '../../../word/text/item-contract'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { getMarkerText, getText } from '../../../word/text/paragraph/paragraph-text'
import { runsOf } from '../../../word/text/paragraph/paragraph-content'
import { CListDefinition } from '../../../word/text/numbering/list-definition'
import { NumberingFormat } from '../../../word/text/numbering/numbering-format'
import { Jc } from '../../../word/text/props/paragraph-props'
import { Table } from '../../../word/tables/table'
import { CRunSpace } from '../../../word/text/run/simple-elements'
import { isPictureMissing, loadHtmlPictures } from './html-pictures'
import { blocksFromHtml } from './html-walk'
import { readHtml, textWithoutTags } from './read-html'
import { StyleCascade } from './style-cascade'
import { readGrid } from './table-grid'

// Vitest runs this before each row of a `test.each` as well, not just once for each block.
beforeEach(resetEngine)

/**
 * The `!` holds only for shallow HTML, because `readHtml` returns undefined if elements are nested
 * too deeply. The width of 160 mm is the room to which the expected column widths further down
 * refer.
 */
const read = (html: string) =>
  blocksFromHtml(readHtml(html)!, { pictures: new Map(), width: 160, createPicture: () => new CRunSpace() })

/**
 * Describes paragraphs with their list markers, and tables as `<a|b;c|d>`. "^" is a cell that continues the one above.
 */
function describe(content: readonly BlockElement[]): string {
  // Calls itself for the content of cells, so a nested table appears inside the brackets of the
  // outer one. The sign between blocks separates them and doesn't end them: `a¶¶¶b` is four
  // paragraphs, of which the middle two are empty.
  return content
    .map(element => {
      if (isParagraph(element)) {
        const marker = getMarkerText(element)
        // An empty marker adds nothing, not even the space after it. `trimEnd` works on marker and
        // text together, so an item without text is just its marker, and spaces at the end of a
        // paragraph, including no-break spaces, don't show in the result.
        return `${marker && `${marker} `}${getText(element, { includeNumbering: false, lineBreakText: '/' })}`.trimEnd()
      }
      if (!(element instanceof Table)) return ''
      // A continued cell has no content of its own, so it needs a sign to differ from an empty
      // cell. In `<a|b;c|d|^>`, `a` covers two columns and is written once, and `^` is the lower
      // half of `b`.
      const rows = element.rows.map(({ cells }) =>
        cells.map(cell => (cell.pr.VMerge === 2 ? '^' : describe(cell.content.content))).join('|'),
      )
      return `<${rows.join(';')}>`
    })
    .join('¶')
}

// Many rows leave out end tags, as HTML allows. In the row with a table in a table, the expected
// `<<a>¶>` ends with an empty paragraph, which `buildCell` adds because a table must be followed
// by one.
test.each([
  ['blocks begin and end paragraphs', 'one<div>two<p>three</p>four</div>', 'one¶two¶three¶four'],
  ['white space is one space', '<p> a  \n b <b> c</b> d </p>', 'a b c d'],
  ['white space between elements', '<p><b>a</b> <i>b</i>\n</p>\n<p>c</p>', 'a b¶c'],
  ['the last line break of a block', '<p>a<br>b<br></p><p>c</p>', 'a/b¶c'],
  ['white space after the last line break', '<p>a<br> </p><p>b<br><br> </p>', 'a¶b/'],
  ['empty paragraphs', '<p>a</p><p></p><div></div><div><br></div><p>b</p>', 'a¶¶¶b'],
  ['kept white space', '<pre>a  b\n\nc\n</pre>d', 'a  b//c¶d'],
  ['nested lists', '<ol><li>a<ol type=a><li>b</ol><li>c</ol><p>d', '1. a¶a. b¶2. c¶d'],
  ['a list that starts later', '<ol start=5><li>a<li><p>b</p><p>c</p></ol>', '5. a¶6. b¶c'],
  ['merged cells', '<table><tr><td colspan=2>a<td rowspan=2>b<tr><td>c<td>d</table>', '<a|b;c|d|^>'],
  ['hidden rows', '<table><tr><td>a<td>b<tr style="display:none"><td width=9><td width=9></table>', '<a|b>'],
  ['the caption of a table', '<table><caption>a</caption><tr><td>b</table>', 'a¶<b>'],
  ['a link around paragraphs', '<a href="http://a.example/"><h2>a</h2><p>b</p></a>c', 'a¶b¶c'],
  ['a comment in a link', `<a href="http://a.example/">a<i style='mso-comment-reference:AB_1'>b</i>c</a>`, 'abc'],
  ['a list in an item without text', '<ol><li><ol><li>a</ol><li>b</ol>', '1. a¶2. b'],
  ['inner lists of other kinds', '<ul><li>a<ol><li>b</ol><li>c<ul><li>d</ul></ul>', '• a¶1. b¶• c¶o d'],
  ['inner lists with other starts', '<ol><li>a<ol><li>b</ol><li>c<ol start=3><li>d</ol></ol>', '1. a¶1. b¶2. c¶3. d'],
  ['two lists in an item', '<ol><li>a<ol><li>b</ol><p>c</p><ol><li>d</ol></ol>', '1. a¶1. b¶c¶1. d'],
  [
    'attribute values that are also names of object members',
    '<ul type=constructor><li align=constructor style="font-size:constructor">a',
    '• a',
  ],
  ['a table in a table', '<table><tr><td><table><tr><td>a</table></table>', '<<a>¶>'],
  ['elements without visible content', '<style>p{}</style><script>x()</script><p hidden>a<template>b</template>', 'a'],
  ['a fragment', 'x<!--StartFragment--><p>a</p><!--EndFragment--><p>y</p>', 'a'],
])('converts HTML: %s', (_name, html, expected) => {
  expect(describe(read(html).content)).toBe(expected)
})

test('spaces have the formatting that they have in the HTML', () => {
  const [paragraph] = read('a <u>b</u> c<u> d </u> <a href="http://e.example/">e</a> f').content.filter(isParagraph)
  // The run with the end mark of the paragraph has no text from the HTML, so it is left out.
  const runs = [...runsOf(paragraph!)].filter(run => !run.holdsEndMark())
  // Elements without a `codePoint` count as spaces. A link has no underline of its own but a
  // character style, so a run without `Underline` counts as underlined if it has a style.
  const parts = runs.map(run => [
    run.elements.map(({ codePoint = 0x20 }) => String.fromCodePoint(codePoint)).join(''),
    run.pr.Underline ?? run.pr.RStyle !== undefined,
  ])
  // White space collapses across element borders: the space after `d` belongs to the underlined
  // run, and the one between `</u>` and the link is dropped.
  expect(parts).toEqual([
    ['a ', false],
    ['b', true],
    [' c', false],
    [' d ', true],
    ['e', true],
    [' f', false],
  ])
})

// Nodes keep `ownStyle` and `lookNumber` between two conversions of the same tree, while the maps
// in `HtmlSource` that use these numbers as keys start empty. If a number were given out twice,
// the 30 pt and the 9 pt text could end up with the same look.
test('HTML keeps its look if it is read again, because code for its content was missing', () => {
  const root = readHtml('<p style="font-size:30pt">a</p><img src="b"><p style="font-size:9pt">c</p>')!
  const createPicture = vi.fn(() => new CRunSpace())
  // Only the first call throws. The picture stands between the two paragraphs, so the first
  // conversion stops halfway and the second one meets a tree that is partly cached.
  createPicture.mockImplementationOnce(() => {
    throw new NeedsCode(async () => {})
  })
  const readRoot = () => blocksFromHtml(root, { pictures: new Map([['b', 'b']]), width: 160, createPicture })
  expect(readRoot).toThrow(NeedsCode)
  // The middle paragraph holds the picture, for which no font size is set, hence the undefined in
  // the expected sizes.
  const paragraphs = readRoot().content.filter(isParagraph)
  expect(paragraphs.map(paragraph => [...runsOf(paragraph)][0]?.pr.FontSize)).toEqual([30, undefined, 9])
})

// The text in the `supportLists` sections repeats the marker, which the list itself already
// creates. The rule for `l10` must not affect `l0`, or the first item would start at VII.
test('list numbers that office programs also write as text appear only once', () => {
  const html = `<style>@list l0:level1 {mso-level-number-format:roman-upper; mso-level-text:"%1\\)";}
    @list l0:level2 {mso-level-number-format:bullet; mso-level-text:\\F0B7;} @list l10:level1 {mso-level-start-at:7;}</style>
    <p style='mso-list:l0 level1 lfo1'><![if !supportLists]><span>I)<span>&nbsp;</span></span><![endif]>one</p>
    <p style='mso-list:l0 level2 lfo1'><![if !supportLists]>·<![endif]>two</p>
    <p style='mso-list:l0 level1 lfo1'><![if !supportLists]>II)<![endif]>three</p>`
  // The third item continues with II, although an item of level 2 stands before it.
  expect(describe(read(html).content)).toBe('I) one¶• two¶II) three')
})

test('lists of an office program that are counted separately there have numbers of their own', () => {
  const rules = '@list l0:level1 {mso-level-text:"%1\\)";} @list l0:level1 lfo2 {mso-level-start-at:5;}'
  const items = ['lfo1', 'lfo1', 'lfo2', 'lfo2', 'lfo3'].map(
    (use, i) => `<p style="mso-list:l0 level1 ${use}">${i}</p>`,
  )
  const html = `<style>${rules}</style>${items.join('')}`
  // `lfo2` has a rule of its own and becomes a separate list that starts at 5. `lfo1` and `lfo3`
  // have none, so `officeList` gives both the list stored under `l0`, and `lfo3` goes on with 3
  // after 1 and 2.
  expect(describe(read(html).content)).toBe('1) 0¶2) 1¶5) 2¶6) 3¶3) 4')
})

// Unlike list markers, the number of a note must be kept from its section, since no list creates
// it again.
test('references to notes stay in text from an office program', () => {
  const html =
    '<p>a<a href="#_ftn1"><![if !supportFootnotes]>[1]<![endif]></a><![if !supportEmptyParas]>&nbsp;<![endif]></p>'
  expect(describe(read(html).content)).toBe('a[1]')
})

test.each([
  ['<ol style="list-style: lower-alpha inside">', '<li>', NumberingFormat.lowerLetter],
  ['<ol style="list-style: none">', '<li>', NumberingFormat.decimal],
  ['<ol>', '<li type="i">', NumberingFormat.lowerRoman],
  ['<ol type="A">', '<li style="list-style-type: upper-roman">', NumberingFormat.upperRoman],
])('reads the number format of %s%s', (list, item, format) => {
  const { document } = read(`${list}${item}a${item}b</ol>`)
  // `addList` puts a definition and its list into `numbering` together, so the definitions have to
  // be picked out.
  const [definition] = document.numbering.items.flatMap(item => (item instanceof CListDefinition ? item : []))
  expect(definition?.props.Levels?.[0]?.Format).toBe(format)
})

test('only visible pictures count as missing', () => {
  const isMissed = (img: string) => isPictureMissing(readHtml(`<p>a${img}</p>`)!, new Map())
  // With an empty map of ids, each picture that has a source counts as not loaded, and only its
  // visibility decides. One CSS pixel is about 0.26 mm, below the limit of 1 mm, while 9 pixels
  // are about 2.4 mm. A picture without a size counts as visible.
  const unseen = [
    '<img>',
    '<img src="">',
    '<img src="x:a" width="1" height="1">',
    '<img src="x:a" style="display:none">',
  ]
  expect(unseen.map(isMissed)).toEqual([false, false, false, false])
  expect(['<img src="file:///a.png">', '<img src="x:a" width="20" height="9">'].map(isMissed)).toEqual([true, true])
})

test('list markers have the type and appearance that the HTML sets', () => {
  const html = `<ul><li><b style="color:#0000ff">a</b><ul type=square><li>b</ul></ul>
    <ol type=a><li><a href="http://c.example/" style="color:red"><i>c</i></a></ol>`
  const { document } = read(html)
  const [bullets, letters] = document.numbering.items.flatMap(item => (item instanceof CListDefinition ? item : []))
  const looks = (definition = bullets) =>
    definition?.props.Levels?.map(({ Format, TextPr }) => [
      Format,
      TextPr.RFonts.Latin?.Name,
      TextPr.Color?.b,
      TextPr.Bold,
    ])
  // The marker takes the blue of the item's text but not its bold type. Only the two levels that
  // the HTML uses are compared, as the definition can have more.
  expect(looks()?.slice(0, 2)).toEqual([
    [NumberingFormat.bullet, 'Symbol', 255, undefined],
    [NumberingFormat.bullet, 'Wingdings', undefined, undefined],
  ])
  // A set with one entry means that all levels of this definition have the same format.
  expect(new Set(looks(letters)?.map(([format]) => format))).toEqual(new Set([NumberingFormat.lowerLetter]))
})

test.each(['Top', 'Left', 'Bottom', 'Right'] as const)(
  'reads a border that is set on a single side of a paragraph: %s',
  side => {
    const { content } = read(`<p style="border-${side.toLowerCase()}:1px solid red">a</p>`)
    expect(content.map(element => isParagraph(element) && element.pr.Brd[side]?.hasLine)).toEqual([true])
  },
)

test('a native app around the page can store the pictures itself', async () => {
  // `keepInHost` looks for this object on each call. Without it, `a.png` would get no id, as it is
  // neither a web address nor picture data.
  vi.stubGlobal('native', { GetImageUrl: (source: string) => `kept/${source}` })
  try {
    expect([...(await loadHtmlPictures(readHtml('<img src="a.png">')!))]).toEqual([['a.png', 'kept/a.png']])
  } finally {
    // Without this, later tests would also find the app and get ids from it.
    vi.unstubAllGlobals()
  }
})

test('a picture that does not load in time keeps its web address', async () => {
  vi.useFakeTimers()
  const { fetchBytes } = platform
  // This promise never settles, so only the time limit can end the loading. The result then holds
  // the web address that `loadHtmlPictures` stored before it began to wait.
  platform.fetchBytes = () => new Promise(() => {})
  try {
    const source = 'https://a.example/a.png'
    const ids = loadHtmlPictures(readHtml(`<img src="${source}">`)!)
    // The asynchronous variant lets promise callbacks run between timers, so the limit passes
    // without real waiting.
    await vi.runAllTimersAsync()
    expect([...(await ids)]).toEqual([[source, source]])
  } finally {
    platform.fetchBytes = fetchBytes
    vi.useRealTimers()
  }
})

test('pictures and tables are no wider than their cell', () => {
  const widths: number[] = []
  const createPicture = (_id: string, width: number) => {
    widths.push(width)
    return new CRunSpace()
  }
  const picture = '<img src=p width=1000 height=10>'
  const html = readHtml(`${picture}<table><tr><td>${picture}<td><table><tr><td>${picture}</table></table>`)!
  blocksFromHtml(html, { pictures: new Map([['p', 'p.png']]), width: 160, createPicture })
  expect(widths[0]).toBe(160)
  // The two columns share 160 mm, 80 mm each. Margins of 3.8 mm leave 76.2 mm in the outer cell
  // and 72.4 mm in the nested one, whose table gets only the content width of its cell as room.
  for (const width of widths.slice(1)) {
    expect(width).toBeGreaterThan(70)
    expect(width).toBeLessThanOrEqual(80)
  }
})

test('combines the styles of rules, elements and attributes, and the innermost one wins', () => {
  const html = `<style>.red {color:#f00} p {font-style:italic}</style>
    <p class=red style="text-align:center;letter-spacing:1mm;font-size:16px">a<b style="font-weight:normal">b</b><b style="font-size:150%"><font color=blue>c</font></b>`
  const [paragraph] = read(html).content
  const looks = isParagraph(paragraph) ? Array.from(runsOf(paragraph), ({ pr }) => pr.toObject()) : []
  expect(paragraph && isParagraph(paragraph) && paragraph.pr.Jc).toBe(2)
  // 16 px are 12 pt, and 150% of that is 18 pt. `a` and `b` look the same and form one run, so
  // `looks[1]` belongs to `c`.
  expect(looks[0]).toMatchObject({ Italic: true, Spacing: 1, FontSize: 12, Color: { r: 255, g: 0, b: 0 } })
  expect(looks[1]).toMatchObject({ Bold: true, FontSize: 18, Color: { r: 0, g: 0, b: 255 } })
  expect(looks[0]).not.toHaveProperty('Bold')
})

test.each([
  ['ltr', 'right', Jc.Right],
  ['rtl', 'right', undefined],
  ['rtl', 'left', Jc.Right],
  ['rtl', 'end', Jc.Right],
])('converts text-align in %s paragraphs: %s', (direction, side, expected) => {
  // `Jc.Right` means the end side of the line, not the physical right. In a right-to-left
  // paragraph, `left` therefore becomes `Jc.Right`, and `right` is the default and stays unset.
  const [paragraph] = read(`<p dir=${direction} style="text-align:${side}">a</p>`).content
  expect(paragraph && isParagraph(paragraph) && paragraph.pr.Jc).toBe(expected)
})

test('only links to other pages get the hyperlink style, and not the colour of the text around them', () => {
  const { content, document } = read('<p style="color:red"><a href="https://a.example/">a</a><a href="#b">b</a>')
  const [paragraph] = content
  const looks = isParagraph(paragraph) ? Array.from(runsOf(paragraph), ({ pr }) => [pr.RStyle, pr.Color?.r]) : []
  // The first link leaves its colour to the style. The second one leads to a place in the same
  // page, so it stays ordinary text and keeps the red.
  expect(looks.slice(0, 2)).toEqual([
    [document.styles.findIdByName('Hyperlink'), undefined],
    [undefined, 255],
  ])
})

test('a line break with a page break style becomes a page break', () => {
  const [paragraph] = read('<p>a<br style="page-break-before:always">b').content
  const elements = isParagraph(paragraph) ? Array.from(runsOf(paragraph)).flatMap(run => run.elements) : []
  expect(elements[1]).toMatchObject({ breakKind: BreakKind.Page })
})

test('text in a heading is only set to bold or not bold if it differs from the style of the heading', () => {
  const { content } = read('<h2>a<span style="font-weight:400">b</span></h2>')
  const [heading] = content
  const looks = isParagraph(heading) ? Array.from(runsOf(heading), ({ pr }) => pr.Bold) : []
  // Undefined leaves the weight to the heading style. `b` needs an explicit false, because a
  // missing value would make it bold again.
  expect(looks.slice(0, 2)).toEqual([undefined, false])
})

test('comments keep their author, date and text', () => {
  const html = `<p>a <a style='mso-comment-reference:AB_1;mso-comment-date:20240102T0304'>b</a></p>
    <div style='mso-element:comment-list'><div style='mso-element:comment'><p>Why?</p></div></div>`
  const { content, document } = read(html)
  // The list of comments at the end of the HTML must not become text of the document. The user
  // name `AB` comes from the part of the reference before the underscore.
  expect(describe(content)).toBe('a b')
  const [comment] = document.comments.items
  expect(comment?.data.toObject()).toMatchObject({
    Text: 'Why?',
    UserName: 'AB',
    Time: String(Date.UTC(2024, 0, 2, 3, 4)),
  })
})

test.each([
  ['<table style="width:100%"><tr><td style="width:10%">a<td style="width:90%">b</table>', [16, 144]],
  ['<table width="50%"><tr><td width="25%">a<td>b</table>', [20, 60]],
  [
    '<table><colgroup><col span=2 style="width:10mm"><col style="width:30mm"></colgroup><tr><td>a<td>b<td>c</table>',
    [10, 10, 30],
  ],
  [
    '<table><col style="width:10mm"><col style="width:30mm"><tr><td style="white-space:nowrap">a<td>b</table>',
    [14, 34],
  ],
])('the columns of %s are %j mm wide', (html, widths) => {
  // In the second row, the table is 50% of 160 mm, so 25% of its 80 mm is 20 and the open column
  // gets the other 60. In the last row, `nowrap` marks the content of a sheet, and each known
  // width grows by 3.8 mm: 13.8 and 33.8, rounded to 14 and 34.
  const [table] = read(html).content
  expect(table instanceof Table && table.grid.map(Math.round)).toEqual(widths)
})

test.each([
  ['<table><tr><td>a<td>b</table>', [false, false]],
  ['<table><tr><td width=100>a<td>b</table>', [true, true]],
])('the cells of %s have widths of their own: %j', (html, expected) => {
  const [table] = read(html).content
  const cells = table instanceof Table ? table.rows[0]!.cells : []
  // One width in any cell or column is enough for all cells to keep theirs. Without any,
  // `fitToContent` removes them at the end.
  expect(cells.map(({ pr }) => pr.TableCellW !== undefined)).toEqual(expected)
})

test('the alignment of a table does not align its text, and font sizes can be relative', () => {
  const [table] = read('<table align=center><tr><td><font size="+1">a</font></table>').content
  const [paragraph] = table instanceof Table ? table.rows[0]!.cells[0]!.content.content : []
  const [run] = isParagraph(paragraph) ? runsOf(paragraph) : []
  // One step above the default of 12 pt is 13.5 pt, which is 18 px.
  expect([isParagraph(paragraph) && paragraph.pr.Jc, run?.pr.FontSize]).toEqual([undefined, 13.5])
})

test('a few long row spans create a limited number of cells', () => {
  const html = `<table><tr>${'<td rowspan=65534>a'.repeat(900)}${'<tr>'.repeat(30_000)}</table>`
  const root = readHtml(html)!
  // Filling each span down to the last row would take 900 cells in each of 30,001 rows, about 27
  // million. The grid is read directly, so no document table is built from it.
  const { rows } = readGrid(root.find('table')!, new StyleCascade(root), 1000)
  expect(rows.reduce((count, cells) => count + cells.length, 0)).toBeLessThan(300_000)
})

test('HTML that is nested too deeply is rejected quickly, and its text can still be read', () => {
  const start = performance.now()
  // Searching for a closing bracket from each of the 400,000 opening ones would take billions of
  // steps. Only the last four characters are compared, which also cover the decoding of named and
  // numeric entities.
  expect(textWithoutTags(`${'<'.repeat(400_000)}<b>a&nbsp;&amp;&#98;</b>`).slice(-4)).toBe('a &b')
  expect(readHtml('<b><i><a>'.repeat(4000))).toBeUndefined()
  expect(readHtml('<div>'.repeat(600))).toBeUndefined()
  // The limit covers all three calls together.
  expect(performance.now() - start).toBeLessThan(3000)
})
