import { expect, test } from 'vitest'
import { BorderStyle } from '../../../cell/format/cell-border'
import { XmlSaxParser, type XmlRecord } from '../../base/package/xml-sax-parser'
import { StylesheetXmlReader } from './stylesheet-xml'

test('the styles part of a package is read with its table styles, except for unknown parts of tables', () => {
  const reader = new StylesheetXmlReader()
  const root: XmlRecord = { onStartNode: () => reader }
  const text = `<styleSheet>
    <numFmts count="1"><numFmt numFmtId="164" formatCode="0.0 &quot;m&quot;"/></numFmts>
    <fonts><font><b/><name val="Arial"/></font><font><i/></font></fonts>
    <fills><fill><patternFill patternType="solid"><fgColor rgb="FFFF0000"/></patternFill></fill></fills>
    <borders><border><left style="thin"/></border></borders>
    <cellXfs><xf fontId="1"/></cellXfs>
    <dxfs><dxf><font><b/></font><fill><patternFill><bgColor rgb="FF00FF00"/></patternFill></fill></dxf></dxfs>
    <tableStyles defaultTableStyle="Plan" defaultPivotStyle="Wide">
      <tableStyle name="Plan" pivot="0">
        <tableStyleElement type="headerRow" dxfId="0"/>
        <tableStyleElement type="firstRowStripe" size="2" dxfId="7"/>
        <tableStyleElement type="name" dxfId="0"/>
      </tableStyle>
    </tableStyles>
  </styleSheet>`
  expect(new XmlSaxParser().parse(text, root)).toBe(true)
  expect(reader.numberFormats.get(164)?.toObject()).toEqual({ code: '0.0 "m"' })
  expect(reader.fonts.map(font => font.toObject())).toEqual([{ bold: true, name: 'Arial' }, { italic: true }])
  expect(reader.borders[0]?.start?.style).toBe(BorderStyle.thin)
  const [format] = reader.differentialFormats
  // The background colour is the visible one in a differential format, and the other one elsewhere.
  const colors = [reader.fills[0], format?.fill].map(fill => fill?.fgColor?.getRgb(undefined))
  expect(colors).toEqual([0xff0000, 0x00ff00])
  expect([format?.font?.bold, reader.defaultTableStyle, reader.defaultPivotStyle]).toEqual([true, 'Plan', 'Wide'])
  const [style] = reader.tableStyles
  expect(style).toMatchObject({ name: 'Plan', displayName: 'Plan', pivot: false, table: true })
  expect([style?.headerRow?.dxf, style?.firstRowStripe?.size]).toEqual([format, 2])
})
