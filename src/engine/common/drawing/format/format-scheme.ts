import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { nested, part, record, string, type FieldRecord } from '../../base/records/records'
import type { CDrawingColor } from './colors'
import { CEffectList } from './effects'
import { filledList, readWithLists, writeWithLists } from './field-kinds'
import { CFillSpec } from './fills'
import { CLineSpec } from './lines'
import { withPlaceholderColor } from './record-colors'

export class CEffectStyle extends record({ effectLst: part(CEffectList) }, 'flags') {}

/** Offset of the indices of background fills. The first one has the index 1001. */
const backgroundFills = 1000

/**
 * The fills, lines and effects of a theme. Shapes refer to them by index: 0 means none, 1 is the first in its list, and
 * 1001 is the first background fill. The methods return a copy in which `color` replaces the placeholder colour.
 */
export class CThemeFormatScheme extends record({
  name: string,
  fillStyleLst: filledList(nested(CFillSpec)),
  lnStyleLst: filledList(nested(CLineSpec)),
  effectStyleLst: filledList(nested(CEffectStyle)),
  bgFillStyleLst: filledList(nested(CFillSpec)),
}) {
  fillStyle(index: number, color: Readonly<CDrawingColor>): CFillSpec | undefined {
    return index > backgroundFills
      ? styleAt(this.bgFillStyleLst, index - backgroundFills, color)
      : styleAt(this.fillStyleLst, index, color)
  }

  lineStyle(index: number, color: Readonly<CDrawingColor>): CLineSpec | undefined {
    return styleAt(this.lnStyleLst, index, color)
  }

  effectStyle(index: number, color: Readonly<CDrawingColor>): CEffectStyle | undefined {
    return styleAt(this.effectStyleLst, index, color)
  }

  override write(stream: MemoryStream): void {
    writeWithLists(stream, this, CThemeFormatScheme.fields)
  }

  override read(stream: BinaryStreamReader): this {
    readWithLists(stream, this, CThemeFormatScheme.fields)
    return this
  }
}

function styleAt<Style extends FieldRecord>(
  styles: readonly Style[] | undefined,
  index: number,
  color: Readonly<CDrawingColor>,
): Style | undefined {
  const style = styles?.[index - 1]
  return style && withPlaceholderColor(style, color)
}
