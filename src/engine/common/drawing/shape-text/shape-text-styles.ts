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
import type { Shape } from '../objects/shape/shape'
import { themeOf } from '../objects/shape/shape-appearance'
import { getBodyProps } from './body-props'
import { placeholderChain } from './placeholder-chain'

/** Font size of text for which no style gives one, in points. */
const defaultSize = 18

/**
 * Sources of the formatting of text in a shape. The font reference overrides the text style of the master, and the
 * `lists` override both. Later lists override earlier ones.
 */
interface TextSources {
  readonly fontRef: Readonly<CFontRef> | undefined
  /** Text style of the master for this kind of text. */
  readonly ofMaster: Readonly<CTextListStyle> | undefined
  readonly lists: readonly Readonly<CTextListStyle>[]
}

/** Text styles of the nine list levels. The styles of a level are built when they are first needed. */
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
    TextPr.RFonts = themeFonts(this.theme)
    const merge = (list: Readonly<CTextListStyle>): void => {
      const props = list.getLevel(level)
      if (!props) return
      ParaPr.merge(props)
      if (props.DefaultRunPr) TextPr.merge(props.DefaultRunPr)
    }
    if (ofMaster) merge(ofMaster)
    if (fontRef) {
      TextPr.FontRef = fontRef
      const { idx: collection = FontCollection.none } = fontRef
      if (collection !== FontCollection.none) TextPr.RFonts = themeFonts(this.theme, collection)
      if (fontRef.color.hasAny()) TextPr.Unifill = undefined
    }
    for (const list of lists) merge(list)
    ParaPr.DefaultRunPr = undefined
    // The styles belong to no document, so they aren't registered.
    return objectRegistry.withoutRegistration(
      () => new CStyleCollection(new CStyleDefaults({ ParaPr, TextPr }), 'shape text'),
    )
  }
}

/** Returns the fonts of a theme. Scripts for which the theme names no font get the Latin one. */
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

// Shapes with equal text styles share their surroundings, so that their common formatting is compiled only once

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

/** Returns a number that is equal for records with equal content, or 0 if there is no record. */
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

/** Returns the formatting that the text of a shape inherits, at the font scale that is stored in the shape. */
export function getShapeSurroundings(shape: Shape): TextSurroundings | undefined {
  if (shape.props.isWordShape) return getDocumentSurroundings(shape)
  const { type, fontScale = wholeInFiles, lnSpcReduction = 0 } = getBodyProps(shape).textFit ?? {}
  if (type !== TextAutofit.normAutofit) return getTextSurroundings(shape)
  const size = Math.min(Math.max(fontScale / wholeInFiles, smallestScale), 1)
  return getTextSurroundings(shape, { size, lineReduction: Math.min(Math.max(lnSpcReduction / wholeInFiles, 0), 0.9) })
}

/** Smallest font scale that is used. Files can contain any value. */
const smallestScale = 0.1

/**
 * Returns the text surroundings of a shape in a text document. If the style of the shape gives a text colour, the
 * document's own styles override it.
 */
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

/**
 * Returns the formatting that the text of a shape on a sheet or slide inherits, at the given scale instead of the
 * stored one.
 */
export function getTextSurroundings(shape: GraphicObjectBase, scale?: TextScale): TextSurroundings {
  const theme = themeOf(shape) ?? defaultSurroundings(false).theme
  const { style, nonVisual, txBody } = shape.props
  // A table that fills a placeholder looks like any other table.
  const isTable = shape.kind === 'tableFrame'
  const ph = isTable ? undefined : nonVisual.nvPr.ph
  const sources: TextSources = {
    fontRef: style?.fontRef,
    ofMaster: findMaster(shape)?.getTextStyle?.(isTable ? 'table' : ph ? (ph.type ?? PlaceholderType.obj) : 'shape'),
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
  const { size = 1, lineReduction = 0, indents = 1 } = scale ?? {}
  if (!scale || (size === 1 && lineReduction === 0 && indents === 1)) return surroundings
  const scaledKey = `${key}/${size}/${lineReduction}/${indents}`
  let scaled = ofTheme.get(scaledKey)
  if (!scaled) ofTheme.set(scaledKey, (scaled = new ScaledSurroundings(surroundings, scale)))
  return scaled
}

/** Returns the last page that text styles can come from: for a slide, its master. */
function findMaster(shape: GraphicObjectBase) {
  let page = shape.parent
  for (let depth = 0; page?.placeholderSource && depth < mostPages; depth++) page = page.placeholderSource
  return page
}

/** Largest number of pages from a slide to its master. Valid files have three: slide, layout and master. */
const mostPages = 8

function listStyleOf({ props }: GraphicObjectBase): Readonly<CTextListStyle> | undefined {
  return props.txBody?.props.lstStyle
}
