/**
 * JSON format of equations. An equation is a list of runs and of objects such as fractions, which have the same names
 * as in files. Each argument of an object is such a list, too.
 */
import {
  bool,
  enumeration,
  list,
  sbyte,
  type FieldRecord,
  type Kind,
  type PlainObject,
} from '../../base/records/records'
import { neededSlots } from '../../binary/math/equation-reader'
import '../../../word/math/all-math'
import { CEquation } from '../../../word/math/equation'
import {
  LimitLocation,
  MathJustification,
  MathKind,
  MathAlignment,
  type MathSpacing,
} from '../../../word/math/math-kinds'
import { buildMathObject, type CMathObject } from '../../../word/math/objects/math-object'
import {
  CMathAccentProps,
  CMathBarProps,
  CMathBorderBoxProps,
  CMathBoxProps,
  CMathEquationArrayProps,
  CMathFenceProps,
  CMathFractionProps,
  CMathFunctionProps,
  CMathGroupCharProps,
  CMathLimitProps,
  CMathMatrixColumnProps,
  CMathMatrixProps,
  CMathNaryProps,
  CMathPhantomProps,
  CMathRootProps,
  CMathScriptsProps,
  CMathSubSupProps,
  DelimiterShape,
  FractionKind,
  LimitKind,
  MathSide,
  noSign,
  RadicalKind,
  ScriptKind,
  SubSupKind,
} from '../../../word/math/objects/object-props'
import { CMathSlot, createMathSlot, slotArgumentSize } from '../../../word/math/slot/math-slot'
import { isObject as isMathObject } from '../../../word/math/slot/slot-layout'
import { CMathBreak } from '../../../word/math/text/math-elements'
import { MathScript, MathStyle } from '../../../word/math/text/math-letter-styles'
import {
  CMathRunProps,
  createMathRun,
  mathPropsOf,
  newMathRunProps,
  propsAfterStart,
  withFontOfEquations,
} from '../../../word/math/text/math-run-props'
import { isTextRun } from '../../../word/text/cursor/content-pos'
import { BreakKind, type ParagraphItem } from '../../../word/text/item-contract'
import { validCodePoint } from '../../../word/text/run/character-classes'
import { addText } from '../../../word/text/run/run-content'
import type { CTextRun } from '../../../word/text/run/text-run'
import { isObject, jsonObject, jsonValue, asList, asText } from '../json-forms'
import type { CJsonReader } from '../json-reader'
import type { CJsonWriter } from '../json-writer'
import { readReview, writeReview } from './shared-formats'
import { readRunProps, writeRunProps } from './run-and-paragraph-props'

// Objects

/** A character. An empty string means that there is none, such as on the open side of a bracket. */
const sign: Kind<number> = jsonValue<number>(
  code => (code === noSign ? '' : String.fromCodePoint(validCodePoint(code))),
  plain => (plain === '' ? noSign : asText(plain)?.codePointAt(0)),
)

/**
 * The renaming gives the constants the names that JSON uses, so that `{ center }` is a complete
 * entry. `Start` and `End` keep their names because they mean top and bottom in `baseJc`, but left
 * and right in the columns of a matrix.
 */
const { Centre: center, Start, End } = MathAlignment
const baseJc = enumeration({ center, top: Start, bottom: End })
/**
 * Shared by the position of a bar, the position of a group character and the `vertJc` of the
 * latter.
 */
const side = enumeration({ top: MathSide.Top, bot: MathSide.Bottom })

/** A rule for spacing, written as the number that it has in files. */
const spacingRule: Kind<MathSpacing> = jsonValue<MathSpacing>(
  rule => rule,
  plain => CMathMatrixProps.rows.rowSpacingRule.fromPlain(plain),
)

/**
 * Connects the name of an element in JSON with a kind of object and the format of its properties.
 */
interface ObjectForm {
  readonly kind: MathKind
  /**
   * Format of `pr` alone. The arguments and `ctrlPr` are handled by `writeMathObject` and
   * `readMathObject`.
   */
  readonly form: Kind<FieldRecord, unknown>
  /** Value of the field `kind` for this element, if several elements share one kind of object. */
  readonly variant?: number
  /** Whether the number of arguments is variable. */
  readonly isList?: boolean
}

/**
 * In these three formats `kind` has no name in JSON, because the element name already tells it:
 * `sSub` and `sSup` share one format and differ only in `variant`. `readMathObject` puts the value
 * back into the properties.
 */
const script = jsonObject(CMathScriptsProps, { kind: false })
const subSup = jsonObject(CMathSubSupProps, { kind: false })
const limit = jsonObject(CMathLimitProps, { kind: false })

/**
 * The keys are the values of `type` in JSON, and the table serves both directions. Writing takes
 * the first entry that fits, so entries with the same `kind` need different values of `variant`,
 * or the later one would never be written. `rowCount` and `slotCount` have no name in JSON, as the
 * number of arguments shows in the length of `args`.
 */
const objects: Readonly<Record<string, ObjectForm>> = {
  f: {
    kind: MathKind.Fraction,
    form: jsonObject(CMathFractionProps, {
      kind: [
        'type',
        enumeration({
          bar: FractionKind.Bar,
          skw: FractionKind.Skewed,
          lin: FractionKind.Linear,
          noBar: FractionKind.NoBar,
        }),
      ],
    }),
  },
  sSub: { kind: MathKind.Script, variant: ScriptKind.Sub, form: script },
  sSup: { kind: MathKind.Script, variant: ScriptKind.Super, form: script },
  sSubSup: { kind: MathKind.SubSup, variant: SubSupKind.Post, form: subSup },
  sPre: { kind: MathKind.SubSup, variant: SubSupKind.Pre, form: subSup },
  limLow: { kind: MathKind.Limit, variant: LimitKind.Lower, form: limit },
  limUpp: { kind: MathKind.Limit, variant: LimitKind.Upper, form: limit },
  m: {
    kind: MathKind.Matrix,
    isList: true,
    form: jsonObject(CMathMatrixProps, {
      baseAlignment: ['baseJc', baseJc],
      columnGap: 'cGp',
      columnGapRule: ['cGpRule', spacingRule],
      columnSpacing: 'cSp',
      columns: [
        'mcs',
        list(
          jsonObject(CMathMatrixColumnProps, {
            count: 'count',
            alignment: ['mcJc', enumeration({ center, left: Start, right: End })],
          }),
        ),
      ],
      hidesPlaceholders: 'plcHide',
      rowSpacing: 'rSp',
      rowSpacingRule: ['rSpRule', spacingRule],
      rowCount: false,
    }),
  },
  eqArr: {
    kind: MathKind.EquationArray,
    isList: true,
    form: jsonObject(CMathEquationArrayProps, {
      baseAlignment: ['baseJc', baseJc],
      maxDistance: 'maxDist',
      objectDistance: 'objDist',
      rowSpacing: 'rSp',
      rowSpacingRule: ['rSpRule', spacingRule],
      rowCount: false,
    }),
  },
  func: { kind: MathKind.Function, form: jsonObject(CMathFunctionProps, {}) },
  nary: {
    kind: MathKind.NaryOperator,
    form: jsonObject(CMathNaryProps, {
      sign: ['chr', sign],
      grows: 'grow',
      limits: ['limLoc', enumeration({ undOvr: LimitLocation.UnderOver, subSup: LimitLocation.Beside })],
      hidesLower: 'subHide',
      hidesUpper: 'supHide',
    }),
  },
  rad: {
    kind: MathKind.Radical,
    form: jsonObject(CMathRootProps, {
      kind: [
        'degHide',
        jsonValue<RadicalKind>(
          kind => kind === RadicalKind.WithoutDegree,
          plain => {
            // In JSON this is a yes or no: true gives `WithoutDegree` and false gives
            // `WithDegree`. A value that isn't readable as a boolean stays undefined instead of
            // being taken for false.
            const hides = bool.fromPlain(plain)
            return hides === undefined ? undefined : hides ? RadicalKind.WithoutDegree : RadicalKind.WithDegree
          },
        ),
      ],
    }),
  },
  d: {
    kind: MathKind.Delimiter,
    isList: true,
    form: jsonObject(CMathFenceProps, {
      begin: ['begChr', sign],
      end: ['endChr', sign],
      separator: ['sepChr', sign],
      shape: ['shp', enumeration({ centered: DelimiterShape.Centred, match: DelimiterShape.Match })],
      grows: 'grow',
      slotCount: false,
    }),
  },
  groupChr: {
    kind: MathKind.GroupCharacter,
    form: jsonObject(CMathGroupCharProps, { sign: ['chr', sign], side: ['pos', side], base: ['vertJc', side] }),
  },
  acc: { kind: MathKind.Accent, form: jsonObject(CMathAccentProps, { sign: ['chr', sign] }) },
  borderBox: {
    kind: MathKind.BorderBox,
    form: jsonObject(CMathBorderBoxProps, {
      hidesTop: 'hideTop',
      hidesBottom: 'hideBot',
      hidesLeft: 'hideLeft',
      hidesRight: 'hideRight',
      strikesAcross: 'strikeH',
      strikesDown: 'strikeV',
      strikesRising: 'strikeBLTR',
      strikesFalling: 'strikeTLBR',
    }),
  },
  bar: { kind: MathKind.Bar, form: jsonObject(CMathBarProps, { side: ['pos', side] }) },
  box: {
    kind: MathKind.Box,
    form: jsonObject(CMathBoxProps, { brk: 'brk', aln: 'aln', isDifferential: 'diff', isOperator: 'opEmu' }),
  },
  phant: {
    kind: MathKind.Phantom,
    form: jsonObject(CMathPhantomProps, {
      shows: 'show',
      isTransparent: 'transp',
      zeroAscent: 'zeroAsc',
      zeroDescent: 'zeroDesc',
      zeroWidth: 'zeroWid',
    }),
  },
}
/**
 * A map finds only its own entries. With a lookup in the plain object, a `type` such as "toString"
 * would find an inherited function instead of nothing.
 */
const byElement = new Map(Object.entries(objects))

/**
 * Local names that equal the values in JSON, for the short entries of `mathPr`. `script` is
 * already taken by the format of scripts above, hence `scriptLetters`.
 */
const {
  Roman: roman,
  Script: scriptLetters,
  Fraktur: fraktur,
  DoubleStruck: doubleStruck,
  SansSerif: sansSerif,
  Monospace: monospace,
} = MathScript
const { Plain: p, Bold: b, Italic: i, BoldItalic: bi } = MathStyle

const mathPr = jsonObject(CMathRunProps, {
  scr: enumeration({
    roman,
    script: scriptLetters,
    fraktur,
    'double-struck': doubleStruck,
    'sans-serif': sansSerif,
    monospace,
  }),
  sty: enumeration({ p, b, i, bi }),
})

/**
 * Writes an object with its arguments, which can contain further objects through `writeSlot`.
 * Returns undefined if no element fits, and the object is then missing from its slot.
 */
function writeMathObject(writer: CJsonWriter, object: CMathObject): PlainObject | undefined {
  const { kind, props, pr, reviewInfo } = object
  // Not all properties have a field `kind`, so it is looked up by name, and a missing value counts
  // as 0. Fractions and radicals have the field too, but their entries have no `variant`, so it
  // plays no part in the search for them.
  const variant: unknown = Reflect.get(props, 'kind') ?? 0
  // A fraction fits `f` by its kind alone. For an object of the kind `Script` there are two
  // candidates, `sSub` and `sSup`, and the variant decides between them.
  const found = [...byElement].find(
    ([, form]) => (form.kind as number) === kind && (form.variant === undefined || form.variant === variant),
  )
  if (!found) return undefined
  const [type, { form }] = found
  const said = form.toPlain(props)
  // `pr` is left out when no property is written. The reader takes a missing `pr` for an empty
  // one, so nothing is lost.
  return {
    type,
    pr: isObject(said) && Object.keys(said).length > 0 ? said : undefined,
    ctrlPr: writeRunProps(writer, pr),
    ...writeReview(reviewInfo),
    args: object.arguments.map(slot => writeSlot(writer, slot)),
  }
}

/**
 * Reads an object in steps that depend on each other: the properties, then the arguments, then the
 * number of slots that these two call for, and finally the object itself.
 */
function readMathObject(reader: CJsonReader, plain: Readonly<PlainObject>): CMathObject | undefined {
  // An unknown or missing `type` gives an empty entry, so that `kind` is undefined and the
  // function returns undefined below. `readSlot` relies on this for items that aren't objects.
  const { kind, form, variant, isList } = byElement.get(asText(plain.type) ?? '') ?? {}
  const props = form?.fromPlain(plain.pr ?? {})
  if (kind === undefined || !props) return undefined
  // The format leaves `kind` out for these elements, so it has to be set before the properties are
  // used to build anything. Otherwise `sSub` and `sSup` would give the same object.
  if (variant !== undefined) Reflect.set(props, 'kind', variant)
  props.share()
  const slots = asList(plain.args).map(plainSlot => readSlot(reader, plainSlot))
  // For elements with a variable number of arguments, the count follows from the properties and
  // from the number of slots read. For the others, an object is built from the properties just to
  // see how many arguments it has, and is then discarded.
  const count = isList ? neededSlots(props, slots.length, 1) : buildMathObject(kind, { props }).arguments.length
  // The object gets exactly `count` slots, whatever the JSON contains. With a count of 2, a single
  // argument is completed by an empty slot, and the third of three arguments is dropped.
  const object = buildMathObject(kind, {
    props,
    slots: Array.from({ length: count }, (_, i) => slots[i] ?? createMathSlot()),
  })
  // Without readable `ctrlPr`, the properties that the new object already has are kept.
  object.pr = readRunProps(reader, plain.ctrlPr) ?? object.pr
  object.reviewInfo = readReview(plain)
  return object
}

// Slots

const breakKind = enumeration({ textWrapping: BreakKind.Line, page: BreakKind.Page, column: BreakKind.Column })

/**
 * Writes the content of a slot in its order. Items that are neither objects nor text runs are left
 * out, as are objects without an element. The size of the argument comes first as an item of its
 * own, but only if it differs from 0.
 */
function writeSlot(writer: CJsonWriter, { content, argumentSize }: CMathSlot): readonly PlainObject[] {
  const items = content
    .map(item => {
      if (isMathObject(item)) return writeMathObject(writer, item)
      return isTextRun(item) ? writeMathRun(writer, item) : undefined
    })
    .filter(item => item !== undefined)
  return argumentSize === 0 ? items : [{ type: 'argPr', argSz: argumentSize }, ...items]
}

/**
 * Reads a slot, which is never returned empty: if nothing in the list could be read, it gets one
 * new run.
 */
function readSlot(reader: CJsonReader, plain: unknown): CMathSlot {
  const slot = new CMathSlot()
  reader.fillText(() => {
    const items = asList(plain).flatMap((item): readonly ParagraphItem[] => {
      if (!isObject(item)) return []
      if (item.type === 'run') return readMathRuns(reader, item)
      // `argPr` describes the slot and isn't content. The call below finds no object of that name
      // and therefore adds nothing for it.
      if (item.type === 'argPr') slotArgumentSize.put(slot, sbyte.fromPlain(item.argSz) ?? 0)
      // Gives a list with one object, or an empty list if the item couldn't be read.
      return [readMathObject(reader, item) ?? []].flat()
    })
    slot.fill(items)
  })
  return slot.content.length > 0 ? slot : slot.fill([createMathRun()])
}

// Runs

function writeMathRun(writer: CJsonWriter, run: CTextRun): PlainObject {
  // Text and breaks in their order. The characters a and b, a line break and c become "ab", an
  // object of the type `br`, and "c".
  const content: (string | PlainObject)[] = []
  for (const element of run.elements) {
    const last = content.at(-1)
    // Breaks are tested first. Other elements without a code point are skipped, so the characters
    // on both sides of one end up in the same string.
    if (element instanceof CMathBreak) content.push({ type: 'br', breakType: breakKind.toPlain(element.breakKind) })
    else if (element.codePoint === undefined) continue
    else if (typeof last === 'string') content[content.length - 1] = last + String.fromCodePoint(element.codePoint)
    else content.push(String.fromCodePoint(element.codePoint))
  }
  const math = mathPropsOf(run)
  return {
    // Most runs have the properties of new ones, which aren't written.
    rPr: run.pr.isEqual(newMathRunProps, true) ? undefined : writeRunProps(writer, run.pr),
    mathPr: math.hasAny() ? mathPr.toPlain(math) : undefined,
    ...writeReview(run.reviewInfo),
    content,
    type: 'run',
  }
}

/** Reads a run of an equation. Breaks become runs of their own. */
function readMathRuns(reader: CJsonReader, plain: Readonly<PlainObject>): readonly CTextRun[] {
  // Shared because the same properties can go into several runs, one for each item of the content.
  const math = mathPr.fromPlain(plain.mathPr)?.share()
  const pr = readRunProps(reader, plain.rPr)
  const content = asList(plain.content)
  // A run without content still gives one empty run, so that its properties are kept. The content
  // "ab", break, "c" gives three runs.
  return (content.length > 0 ? content : ['']).map((item, i) => {
    // Only the first run takes the properties as they were written. The following ones continue
    // the same run and get what `propsAfterStart` makes of them.
    const run = createMathRun(undefined, i > 0 && math ? propsAfterStart(math) : math)
    // A missing `rPr` stands for the properties of a new run, which `createMathRun` has already
    // set, so they are left alone.
    if (pr) run.pr = withFontOfEquations(pr)
    run.reviewInfo = readReview(plain) ?? run.reviewInfo
    if (typeof item === 'string') addText(run, item)
    else if (isObject(item) && item.type === 'br') {
      // A break of an unknown type is read as a line break.
      run.fill([new CMathBreak(breakKind.fromPlain(item.breakType) ?? BreakKind.Line)])
    }
    return run
  })
}

// Equations

const { CentredGroup: centerGroup, Centre, Left: left, Right: right } = MathJustification
/**
 * Here `center` stands for `Centre`, while `CentredGroup` is written as `centerGroup`.
 */
const justification = enumeration({ centerGroup, center: Centre, left, right })

/**
 * Writes the root slot as the content. Without a justification of its own, the equation is written
 * without `jc`, which reads back as undefined.
 */
export function writeEquation(writer: CJsonWriter, { root, justification: jc }: CEquation): PlainObject {
  return {
    jc: jc === undefined ? undefined : justification.toPlain(jc),
    content: writeSlot(writer, root),
    type: 'oMath',
  }
}

/**
 * Reads the whole tree from the root slot down. The correction comes last, because it works on the
 * content that was filled in before.
 */
export function readEquation(reader: CJsonReader, plain: Readonly<PlainObject>): CEquation {
  const equation = new CEquation().fill([readSlot(reader, plain.content)])
  equation.justification = justification.fromPlain(plain.jc)
  equation.correctContent()
  return equation
}
