/*
 * Gives scripts access to paragraph formatting and to the bullets of paragraphs in shapes. A table
 * has one row per property, which checks, converts and reads its value, and the loop at the end
 * makes a setter and a getter from each row. A change is made on a copy of the properties and
 * offered to an owner callback, and it is kept only if the owner accepts it. Scripts use twips for
 * lengths, while the properties hold millimetres.
 */
import { AutoNumberScheme, BulletType } from '../../common/base/constants/drawing-codes'
import { CBullet, CBulletType } from '../../common/drawing/format/bullets'
import { CParagraphProps, Jc } from '../text/props/paragraph-props'
import { CTabStop, TabKind, type CTabStops } from '../text/props/tab-stops'
import { ApiObject, choiceOf, asNumber } from './api-object'

/**
 * An inch has 1440 twips or 25.4 millimetres, so a millimetre is about 56.7 twips.
 */
const twipsPerMillimetre = 1440 / 25.4
const toMillimetres = (twips: number): number => twips / twipsPerMillimetre
/**
 * 720 twips are stored as 12.7 mm and read as 720 again. Rounding removes the small errors of the
 * division, and undefined stays undefined for a length that isn't set.
 */
const toTwips = (millimetres: number | undefined): number | undefined =>
  millimetres === undefined ? undefined : Math.round(millimetres * twipsPerMillimetre)

/** Bullet or number of paragraphs in shapes, for scripts. */
export class ApiBullet extends ApiObject<Readonly<CBullet>> {
  protected readonly kindName = 'bullet'
}

const schemes = {
  ArabicPeriod: AutoNumberScheme.arabicPeriod,
  ArabicParenR: AutoNumberScheme.arabicParenR,
  RomanUcPeriod: AutoNumberScheme.romanUcPeriod,
  RomanLcPeriod: AutoNumberScheme.romanLcPeriod,
  AlphaLcParenR: AutoNumberScheme.alphaLcParenR,
  AlphaLcPeriod: AutoNumberScheme.alphaLcPeriod,
  AlphaUcParenR: AutoNumberScheme.alphaUcParenR,
  AlphaUcPeriod: AutoNumberScheme.alphaUcPeriod,
}

/** Creates numbering of a certain kind. "None" means no bullet, and an unknown name means the usual numbers. */
export function createNumbering(name?: unknown, start?: unknown): ApiBullet {
  const isNone = name === 'None'
  // `start` has no effect for "None", as neither numbering field is passed then.
  const numberingProps = isNone ? {} : { autoNum: choiceOf(schemes, name), startAt: asNumber(start) }
  const bulletType = new CBulletType({ type: isNone ? BulletType.none : BulletType.number, ...numberingProps })
  return new ApiBullet(new CBullet({ bulletType }).share())
}

const alignments = { left: Jc.Left, right: Jc.Right, center: Jc.Center, both: Jc.Justify }
const tabKinds = { left: TabKind.Left, right: TabKind.Right, clear: TabKind.Clear, center: TabKind.Center }

/**
 * How one property is written and read. `set` changes the object it is given, so callers pass a
 * copy.
 */
interface Row {
  /** Sets the property. Returns false if the value isn't allowed. */
  set(props: CParagraphProps, value: unknown): boolean
  /**
   * Returns undefined if the property has no value that scripts can use.
   */
  get(props: Readonly<CParagraphProps>): unknown
}

type Part = 'Ind' | 'Spacing'

/**
 * Makes the row for one distance. `IndentLeft` with 1440 sets `Left` in `Ind` to 25.4 mm.
 */
function length<Name extends Part>(part: Name, field: keyof CParagraphProps[Name] & string): Row {
  return {
    set(props, value) {
      const twips = asNumber(value)
      if (twips === undefined) return false
      // The part is replaced rather than changed, so the object that `props` held before stays as
      // it was.
      const changed = props[part].copy()
      Reflect.set(changed, field, toMillimetres(twips))
      // An explicit distance replaces an automatic one.
      if (part === 'Spacing') Reflect.set(changed, `${field}AutoSpacing`, false)
      Reflect.set(props, part, changed)
      return true
    },
    get: props => toTwips(asNumber(Reflect.get(props[part], field))),
  }
}

/**
 * Accepts only real booleans. Values such as 1 or "true" are refused.
 */
function flag(field: 'KeepNext' | 'PageBreakBefore'): Row {
  return {
    set(props, value) {
      if (typeof value === 'boolean') props[field] = value
      return typeof value === 'boolean'
    },
    get: props => props[field],
  }
}

/** Paragraph properties by name. Lengths are in twips. */
const rows: Readonly<Record<string, Row>> = {
  Alignment: {
    set(props, name) {
      const alignment = choiceOf(alignments, name)
      if (alignment !== undefined) props.Jc = alignment
      return alignment !== undefined
    },
    // Looks the name up by its value. An alignment without a name here is undefined, which scripts
    // see as null.
    get: ({ Jc: alignment }) => Object.entries(alignments).find(([, value]) => value === alignment)?.[0],
  },
  IndentLeft: length('Ind', 'Left'),
  IndentRight: length('Ind', 'Right'),
  IndentFirstLine: length('Ind', 'FirstLine'),
  SpaceBefore: length('Spacing', 'Before'),
  SpaceAfter: length('Spacing', 'After'),
  KeepNext: flag('KeepNext'),
  PageBreakBefore: flag('PageBreakBefore'),
  /** Bullet of a paragraph in a shape. */
  Bullet: {
    set(props, bullet) {
      if (bullet instanceof ApiBullet) props.Bullet = bullet.element
      return bullet instanceof ApiBullet
    },
    get: ({ Bullet }) => Bullet && new ApiBullet(Bullet),
  },
}

/** Paragraph formatting, for scripts. */
export class ApiParaPr extends ApiObject {
  protected readonly kindName = 'paraPr'
  /**
   * The properties given at creation, or the last ones that the owner accepted.
   */
  private props: Readonly<CParagraphProps>
  private readonly owner: (props: Readonly<CParagraphProps>) => boolean

  /** `owner` is called with changed properties. It returns false if the change was refused. */
  constructor(props: Readonly<CParagraphProps>, owner: (props: Readonly<CParagraphProps>) => boolean) {
    super({})
    this.props = props
    this.owner = owner
  }

  /**
   * Returns this object even if the row or the owner refuses, so that calls can be chained. A
   * refused value leaves the properties unchanged.
   */
  set(row: Row, value: unknown): this {
    const next = this.props.copy()
    if (row.set(next, value)) this.put(next)
    return this
  }

  get(row: Row): unknown {
    // Turns undefined into null but keeps false and 0, which are real values.
    return row.get(this.props) ?? null
  }

  /** Sets the tab stops. Positions are in twips. */
  SetTabs(positions: unknown, names: unknown): boolean {
    // Each position needs a name at the same index.
    if (!Array.isArray(positions) || !Array.isArray(names) || positions.length !== names.length) return false
    const next = this.props.copy()
    // The new stops replace all earlier ones, so two empty arrays remove them.
    next.Tabs = tabsOf(positions, names)
    return this.put(next)
  }

  /**
   * Takes over the properties only after the owner has accepted them, so the next setter never
   * builds on a refused change.
   */
  private put(next: CParagraphProps): boolean {
    const isDone = this.owner(next)
    if (isDone) this.props = next
    return isDone
  }
}

function tabsOf(positions: readonly unknown[], names: readonly unknown[]): CTabStops {
  return positions.map((position, index) => {
    // An unknown name gives a left tab, and a position that isn't a number gives 0, so a single
    // bad entry doesn't refuse the whole list.
    const Value = choiceOf(tabKinds, names[index]) ?? TabKind.Left
    return new CTabStop({ Pos: toMillimetres(asNumber(position) ?? 0), Value })
  })
}

// Runs once when the module is loaded. The row `KeepNext` becomes `SetKeepNext` and `GetKeepNext`,
// so renaming a row renames the methods that scripts call.
for (const [name, row] of Object.entries(rows)) {
  Object.defineProperties(ApiParaPr.prototype, {
    [`Set${name}`]: {
      value(this: ApiParaPr, value: unknown): ApiParaPr {
        return this.set(row, value)
      },
    },
    [`Get${name}`]: {
      value(this: ApiParaPr): unknown {
        return this.get(row)
      },
    },
  })
}
