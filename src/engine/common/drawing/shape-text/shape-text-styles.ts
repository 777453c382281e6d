import {
  defaultSurroundings,
  ScaledSurroundings,
  TextSurroundings,
  type ShapeTextStyles,
  type TextScale,
} from '../../../word/text/paragraph/text-surroundings'
import { CParagraphProps } from '../../../word/text/props/paragraph-props'
import { CRunFonts, fontNamed } from '../../../word/text/props/run-fonts'
import { CRunProps } from '../../../word/text/props/run-props'
import { CStyleCollection } from '../../../word/text/styles/style-collection'
import { CStyleDefaults } from '../../../word/text/styles/style-props'
import type { CTextListStyle } from '../../../word/text/styles/text-list-style'
import { FontCollection, PlaceholderType, TextAutofit } from '../../base/constants/drawing-codes'
import { MemoryStream } from '../../base/memory-stream'
import { objectRegistry } from '../../base/object-registry'
import { onResetEngine } from '../../base/reset-engine'
import type { FieldRecord } from '../../base/records/records'
import type { CFontRef } from '../format/shape-styles'
import type { CDrawingTheme } from '../format/theme'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import type { Shape } from '../objects/shape'
import { themeOf } from '../objects/shape-appearance'
import { getBodyProps } from './body-props'
import { placeholderChain } from './placeholder-chain'

/** Of text for which nobody says a size, in points. */
const defaultSize = 18

/** What text in a shape has from its surroundings, each over the one before. */
interface TextSources {
  readonly fontRef: Readonly<CFontRef> | undefined
  /** Of the master, for text of that kind. What the shape's own style says goes over it. */
  readonly ofMaster: Readonly<CTextListStyle> | undefined
  readonly lists: readonly Readonly<CTextListStyle>[]
}

/** The styles of the nine levels, each of which is put together when a paragraph of that level is met. */
class LevelStyles implements ShapeTextStyles {
  private readonly theme: CDrawingTheme
  private readonly sources: TextSources
  private readonly known: { readonly styles: CStyleCollection; readonly styleId: string }[] = []

  constructor(theme: CDrawingTheme, sources: TextSources) {
    this.theme = theme
    this.sources = sources
  }

  getLevelTextStyles(level: number) {
    return (this.known[level] ??= { styles: this.createStyles(level), styleId: '' })
  }

  getDefaultRunProps(): undefined {}

  private createStyles(level: number): CStyleCollection {
    const { fontRef, ofMaster, lists } = this.sources
    const ParaPr = new CParagraphProps().setDefaults()
    const TextPr = new CRunProps().setDefaults()
    TextPr.FontSize = TextPr.FontSizeCS = defaultSize
    TextPr.FontFamily = undefined
    TextPr.RFonts = themeFonts(this.theme, fontRef?.idx)
    const merge = (list: Readonly<CTextListStyle>): void => {
      const props = list.getLevel(level)
      if (!props) return
      ParaPr.merge(props)
      if (props.DefaultRunPr) TextPr.merge(props.DefaultRunPr)
    }
    if (ofMaster) merge(ofMaster)
    if (fontRef) {
      TextPr.FontRef = fontRef
      if (fontRef.color.hasAny()) TextPr.Unifill = undefined
    }
    for (const list of lists) merge(list)
    ParaPr.DefaultRunPr = undefined
    // It belongs to no document.
    return objectRegistry.withoutRegistration(
      () => new CStyleCollection(new CStyleDefaults({ ParaPr, TextPr }), 'shape text'),
    )
  }
}

/** Scripts for which the theme names no font take that of the others. */
export function themeFonts({ props }: CDrawingTheme, collection: FontCollection = FontCollection.minor): CRunFonts {
  const isMajor = collection === FontCollection.major
  const fonts = props.fontScheme[isMajor ? 'major' : 'minor']
  const prefix = isMajor ? '+mj-' : '+mn-'
  const latin = fontNamed(`${prefix}lt`)
  return new CRunFonts({
    Latin: latin,
    HAnsi: latin,
    EastAsia: fonts.ea ? fontNamed(`${prefix}ea`) : latin,
    CS: fonts.cs ? fontNamed(`${prefix}cs`) : latin,
  })
}

// Shapes that say the same share their surroundings, and with them all that is compiled for their text

let known = new WeakMap<CDrawingTheme, Map<string, TextSurroundings>>()
const numbers = new Map<string, number>()
let numberOf = new WeakMap<object, number>()
onResetEngine(() => {
  known = new WeakMap()
  numberOf = new WeakMap()
  numbers.clear()
})

const bytes = new MemoryStream()
const decoder = new TextDecoder('latin1')

/** The same for records that hold the same. */
export function numberOfRecord(record: Readonly<FieldRecord> | undefined): number {
  if (!record) return 0
  const found = numberOf.get(record)
  if (found !== undefined) return found
  bytes.seek(0)
  record.write(bytes)
  const content = `${record.constructor.name}${decoder.decode(bytes.getData())}`
  const number = numbers.get(content) ?? numbers.size + 1
  numbers.set(content, number)
  numberOf.set(record, number)
  return number
}

const wholeInFiles = 100_000

/** What the text of a shape takes its formatting from, with the scale that is stored for it. */
export function getShapeSurroundings(shape: Shape): TextSurroundings | undefined {
  if (shape.props.isWordShape) return getDocumentSurroundings(shape)
  const { type, fontScale = wholeInFiles, lnSpcReduction = 0 } = getBodyProps(shape).textFit ?? {}
  if (type !== TextAutofit.normAutofit) return getTextSurroundings(shape)
  const size = Math.min(Math.max(fontScale / wholeInFiles, smallestScale), 1)
  return getTextSurroundings(shape, { size, lineReduction: Math.min(Math.max(lnSpcReduction / wholeInFiles, 0), 0.9) })
}

/** Files may say anything. */
const smallestScale = 0.1

/** Documents lay their own styles over what the shape says. */
function getDocumentSurroundings(shape: Shape): TextSurroundings | undefined {
  const outer = shape.outerContainer?.document?.surroundings ?? shape.outerContainer?.surroundings
  const { fontRef } = shape.props.style ?? {}
  if (!outer || !fontRef || fontRef.color.isEmpty()) return outer
  const { styles, theme, numbering } = outer
  const key = ['document', styles.id, styles.changeCount, numberOfRecord(fontRef)].join()
  let ofTheme = known.get(theme)
  if (!ofTheme) known.set(theme, (ofTheme = new Map()))
  let surroundings = ofTheme.get(key)
  if (!surroundings) {
    const TextPr = new CRunProps({ FontRef: fontRef }).merge(styles.props.TextPr)
    const tableStyle = { TextPr: TextPr.share(), ParaPr: styles.props.ParaPr.copy().share() }
    surroundings = new TextSurroundings({ styles, theme, ...(numbering && { numbering }), tableStyle })
    ofTheme.set(key, surroundings)
  }
  return surroundings
}

/** The same for shapes on sheets and slides, at any scale. */
export function getTextSurroundings(shape: GraphicObjectBase, scale?: TextScale): TextSurroundings {
  const theme = themeOf(shape) ?? defaultSurroundings(false).theme
  const { style, nonVisual, txBody } = shape.props
  // A table that fills a placeholder looks like any other.
  const isTable = shape.kind === 'tableFrame'
  const ph = isTable ? undefined : nonVisual.nvPr.ph
  const sources: TextSources = {
    fontRef: style?.fontRef,
    ofMaster: findMaster(shape)?.getTextStyle?.(ph && (ph.type ?? PlaceholderType.obj)),
    lists: [...(isTable ? [] : placeholderChain(shape)).toReversed().map(listStyleOf), txBody?.props.lstStyle].filter(
      list => list !== undefined,
    ),
  }
  const { fontScheme } = theme.props
  const { fontRef, ofMaster, lists } = sources
  const { mapping } = shape.parent?.colorContext ?? {}
  const records = [fontScheme, mapping, fontRef, ofMaster, ...lists]
  const styles = shape.parent?.document?.surroundings?.styles ?? defaultSurroundings(false).styles
  const key = [styles.id, ...records.map(numberOfRecord)].join()
  let ofTheme = known.get(theme)
  if (!ofTheme) known.set(theme, (ofTheme = new Map()))
  let surroundings = ofTheme.get(key)
  if (!surroundings) {
    surroundings = new TextSurroundings({ styles, theme, mapping, shape: new LevelStyles(theme, sources) })
    ofTheme.set(key, surroundings)
  }
  if (!scale || (scale.size === 1 && scale.lineReduction === 0)) return surroundings
  const scaledKey = `${key}/${scale.size}/${scale.lineReduction}`
  let scaled = ofTheme.get(scaledKey)
  if (!scaled) ofTheme.set(scaledKey, (scaled = new ScaledSurroundings(surroundings, scale)))
  return scaled
}

/** The farthest page that text styles can come from. */
function findMaster(shape: GraphicObjectBase) {
  let page = shape.parent
  for (let depth = 0; page?.placeholderSource && depth < mostPages; depth++) page = page.placeholderSource
  return page
}

/** A slide, its layout and its master, and some more for damaged files. */
const mostPages = 8

function listStyleOf({ props }: GraphicObjectBase): Readonly<CTextListStyle> | undefined {
  return props.txBody?.props.lstStyle
}
