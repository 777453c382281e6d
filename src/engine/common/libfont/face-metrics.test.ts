/*
 * Checks which fields of a font file decide its line metrics in each mode. The tests build small
 * binary tables, offer them through an object with just the parts of a face that `readFaceMetrics`
 * needs, and compare the result in font units.
 */
import { expect, test } from 'vitest'
import { readFaceMetrics, type MetricsMode } from './face-metrics'

/** Fields of the OS/2 table. Missing fields are 0. */
interface Os2 {
  /**
   * Is 4 if missing. With 0xffff, the reader ignores the whole table.
   */
  version?: number
  unicodeRange2?: number
  selection?: number
  typographic?: [ascender: number, descender: number, lineGap: number]
  windows?: [ascent: number, descent: number]
  codePageRange1?: number
}

function tables(lines: [number, number, number], os2?: Os2): Map<string, Uint8Array> {
  const hhea = new DataView(new ArrayBuffer(36))
  lines.forEach((value, index) => hhea.setInt16(4 + index * 2, value))
  const all = new Map([['hhea', new Uint8Array(hhea.buffer)]])
  if (os2) {
    // With 96 bytes, the table is long enough for the reader to use its code page field too.
    // `DataView` writes big-endian numbers by default, as font files need.
    const view = new DataView(new ArrayBuffer(96))
    view.setUint16(0, os2.version ?? 4)
    view.setUint32(46, os2.unicodeRange2 ?? 0)
    view.setUint16(62, os2.selection ?? 0)
    os2.typographic?.forEach((value, index) => view.setInt16(68 + index * 2, value))
    // Both Windows fields are unsigned, so the descent is positive here and the reader negates it.
    os2.windows?.forEach((value, index) => view.setUint16(74 + index * 2, value))
    view.setUint32(78, os2.codePageRange1 ?? 0)
    all.set('OS/2', new Uint8Array(view.buffer))
  }
  return all
}

const typographic = { typographic: [700, -200, 50], windows: [900, 250] } satisfies Os2
const gbk = 1 << 18
const wide = 1 << 27

// The header gives 800 + 200 + 90 = 1090, which stays the height unless other fields give more.
// For Chinese in a document, the body is 861 + 140 = 1001, the height 1.3 times that, cut to 1301,
// and the descender -140 - 150.15, cut to -290, which leaves 1011 above the baseline. On a slide,
// 30% of 1003 is cut to 300 and split equally between both sides.
test.each<[string, MetricsMode, Os2 | undefined, [number, number, number], string?]>([
  ['no OS/2 table', 'eastAsian', undefined, [800, -200, 1090]],
  ['an unused OS/2 table', 'eastAsian', { version: 0xffff, windows: [900, 250] }, [800, -200, 1090]],
  ['Windows fields', 'eastAsian', typographic, [900, -250, 1150]],
  ['typographic fields if its flags select them', 'plain', { ...typographic, selection: 128 }, [700, -200, 1090]],
  ['typographic fields if it is a formula font', 'plain', typographic, [700, -200, 1090], 'Cambria Math'],
  ['Chinese in a document', 'eastAsian', { windows: [861, 140], codePageRange1: gbk }, [1011, -290, 1301]],
  ['Chinese with empty fields', 'eastAsian', { codePageRange1: gbk }, [800, -200, 1090]],
  ['Chinese in a sheet', 'plain', { windows: [861, 140], codePageRange1: gbk }, [861, -140, 1090]],
  ['Chinese on a slide', 'wideScript', { windows: [861, 142], unicodeRange2: wide }, [1011, -292, 1303]],
  ['small Windows fields on a slide', 'wideScript', { windows: [700, 200] }, [800, -200, 1090]],
])(
  'the line metrics of a font face come from the right fields: %s',
  (_what, mode, os2, [ascender, descender, height], name = 'Any') => {
    const all = tables([800, -200, 90], os2)
    const face = { table: (tag: string) => all.get(tag), familyName: () => name, unitsPerEm: 1000 }
    expect(readFaceMetrics(face, mode)).toEqual({ ascender, descender, height })
  },
)

test('a face with empty line fields has a default line height', () => {
  const all = tables([0, 0, 0])
  const face = { table: (tag: string) => all.get(tag), familyName: () => '', unitsPerEm: 1000 }
  // The header height is 0 and there is no OS/2 table, so the result is 1.2 times the 1000 units
  // of the em.
  expect(readFaceMetrics(face, 'plain').height).toBe(1200)
})
