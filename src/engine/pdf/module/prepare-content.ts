/**
 * Contents of pages, written so that the module can take something out of them. It writes a whole page anew for that, and forgets what it
 * doesn't know: colours of some kinds, soft masks that lie askew, letters that are a clip. Here all that gets a form that it keeps, or a
 * label that says what has to be done about it.
 */
import {
  PDFArray,
  type PDFContext,
  PDFDict,
  type PDFDocument,
  PDFName,
  PDFNumber,
  type PDFObject,
  type PDFPage,
  PDFStream,
} from '@cantoo/pdf-lib'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import { isDictionary, nameOf, numbersOf } from './annotation-values'
import { contentOfPage, contentOfStream, isOperator, tokensOf } from './content-tokens'
import {
  copyPicture,
  matrixOf,
  moveMask,
  movePattern,
  numbersIn,
  PageResources,
  type ResourceKind,
} from './page-resources'

const key = (name: string): PDFName => PDFName.of(name)

/** They stand around something that is painted. */
export const Label = {
  /** It can't lose a part. When a mark touches it, it becomes a picture. */
  Fixed: 'RedactFixed',
  /** The module would forget the colour, but can say which one it is. */
  Fill: 'RedactFill',
  Stroke: 'RedactStroke',
  /** Letters with an outline, which is `Scale` times as wide as the content says. */
  Outline: 'RedactOutline',
  /** It is blended with what lies below, in the way that `Mode` says. The module says that of nothing. */
  Blend: 'RedactBlend',
} as const
export const labelValues = { scale: 'Scale', mode: 'Mode' } as const

/** From this rendering mode on, letters are a clip for what comes after them. */
const firstClippingMode = 4
const outlinedModes: ReadonlySet<number> = new Set([1, 2])
const deepestForm = 10
/** In letters: forms that show each other can grow without an end. */
const longestContent = 50_000_000
/** A form shows nothing outside of its box, and groups of clipped things have no edge. */
const farAway = 1_000_000
/** In points; what lies so near to a mark counts as touched. */
const margin = 1

const setOf = (operators: string): ReadonlySet<string> => new Set(operators.split(' '))

const paintingOperators = setOf('f F f* B B* b b* S s')
const textOperators = setOf(`Tj TJ ' "`)
/** Opacity and the like isn't among them: it belongs to a whole form. */
const stateOperators = setOf('w J j M d i ri CS cs SC SCN sc scn G g RG rg K k Tc Tw Tz TL Tf Tr Ts')

const namedKinds: Readonly<Record<string, ResourceKind>> = {
  ...{ Tf: 'Font', gs: 'ExtGState', cs: 'ColorSpace', CS: 'ColorSpace', scn: 'Pattern', SCN: 'Pattern', sh: 'Shading' },
}

/** What the module does with a colour: writes it, forgets it, or writes it as a pattern that can show anything. */
type ColorKind = 'written' | 'forgotten' | 'tiles'

/** What holds between saving the state and restoring it. */
class Level {
  /** Where in the new content it begins. */
  readonly start: number
  /** To the page's own space. */
  readonly matrix: Matrix2D
  /** The last operator of each kind, in the order in which they came. */
  readonly operators: Map<string, string>
  /** What the names in graphics states say, such as SMask. */
  readonly settings: Map<string, PDFObject>
  fill: ColorKind
  stroke: ColorKind
  textMode: number
  isClippedByText = false

  constructor(start: number, around?: Level) {
    this.start = start
    this.matrix = around?.matrix.copy() ?? new Matrix2D()
    this.operators = new Map(around?.operators ?? [['Tr', '0 Tr']])
    this.settings = new Map(around?.settings)
    this.fill = around?.fill ?? 'written'
    this.stroke = around?.stroke ?? 'written'
    this.textMode = around?.textMode ?? 0
  }

  get hasMask(): boolean {
    return isDictionary(this.settings.get('SMask'))
  }

  /** Undefined for what only covers the things below. */
  get blendMode(): string | undefined {
    return blendModeOf(this.settings.get('BM'))
  }

  /** Things painted one by one look as if they were painted together. */
  get isPlain(): boolean {
    const isOpaque = ['ca', 'CA'].every(name => {
      const opacity = this.settings.get(name)
      return !(opacity instanceof PDFNumber) || opacity.asNumber() === 1
    })
    return isOpaque && !this.hasMask && this.blendMode === undefined
  }
}

/** The first of a list counts: all readers know those that are in use. */
function blendModeOf(value: unknown): string | undefined {
  const mode = nameOf(value instanceof PDFArray ? value.lookup(0) : value) ?? 'Normal'
  return ['Normal', 'Compatible'].includes(mode) ? undefined : mode
}

/** The content of the page, or of a form that has become a part of it. */
interface Source {
  readonly resources: PDFDict
  /** From the space in which it begins to the page's own. */
  readonly place: Readonly<Matrix2D>
  readonly depth: number
  /** What it names, and how that is called now. */
  readonly names: Map<string, string>
}

interface Box {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

class ContentPreparation {
  readonly resources: PageResources
  /** Whatever the page shows, as the file lists it. */
  readonly named = new Set<PDFObject>()
  private readonly context: PDFContext
  private readonly marks: readonly Box[]
  private readonly statements: string[] = []
  private readonly levels = [new Level(0)]
  /** Where in the new content a path or a picture begins that isn't painted yet. */
  private begun: number | undefined = undefined
  private length = 0

  constructor(context: PDFContext, marks: readonly Box[]) {
    this.context = context
    this.marks = marks
    this.resources = new PageResources(context)
  }

  get content(): string {
    return this.statements.join('\n')
  }

  /** Programs look for them by themselves: they say what is meant by the colours of devices. */
  keepDefaultColors(resources: PDFDict): void {
    const spaces = resources.lookup(key('ColorSpace'))
    for (const name of ['DefaultGray', 'DefaultRGB', 'DefaultCMYK'].map(key)) {
      const space = isDictionary(spaces) ? spaces.get(name) : undefined
      if (space) this.resources.keep('ColorSpace', name, space)
    }
  }

  private get level(): Level {
    return this.levels.at(-1)!
  }

  read(content: string, source: Source, before = ''): void {
    const outside = this.levels.length
    this.length += content.length
    this.save()
    let operands: string[] = []
    for (const token of tokensOf(`${before}${content}`)) {
      if (!isOperator.test(token)) {
        operands.push(token)
        continue
      }
      if (token !== 'Q') this.readStatement(token, operands, source)
      else if (this.levels.length > outside + 1) this.restore()
      operands = []
    }
    // Not all contents restore what they have saved.
    while (this.levels.length > outside) this.restore()
  }

  private save(): void {
    this.levels.push(new Level(this.statements.length, this.level))
    this.statements.push('q')
  }

  private restore(): void {
    const { start, isClippedByText } = this.levels.pop()!
    this.statements.push('Q')
    if (isClippedByText) this.group(start)
  }

  /** What letters clip becomes a form of its own, together with them. */
  private group(start: number): void {
    const { context, level } = this
    const part = this.statements.splice(start).join('\n')
    const state = [...level.operators.values()].join('\n')
    // Not all readers hand the state on to forms. Patterns go by the space in which a form begins: that is the page's own.
    const text = `${written(level.matrix)} cm\n${state}\n${part}`
    const form = context.flateStream(text, {
      ...{ Type: 'XObject', Subtype: 'Form', BBox: [-farAway, -farAway, farAway, farAway] },
      Matrix: numbersIn(level.matrix.inverse() ?? new Matrix2D()),
    })
    form.dict.set(key('Resources'), this.resources.usedBy(text))
    this.statements.push(`${this.resources.add('XObject', form)} Do`)
    this.label(this.statements.length - 1, [Label.Fixed])
  }

  private label(start: number, labels: readonly string[]): void {
    if (labels.length === 0) return
    const begin = labels.map(label => (label.includes(' ') ? `/${label} BDC` : `/${label} BMC`)).join(' ')
    this.statements[start] = `${begin} ${this.statements[start] ?? ''}`
    this.statements.push(labels.map(() => 'EMC').join(' '))
  }

  private readStatement(operator: string, operands: readonly string[], source: Source): void {
    const { level, statements } = this
    if (operator === 'q') return this.save()
    if (operator === 'Do') return this.showObject(operands.at(-1) ?? '', source)
    if (operator === 'gs') return this.setState(operands.at(-1) ?? '', source)
    if (operator === 'BDC') return void statements.push(this.withoutWords(operands, source))
    // Marked places can have words, too.
    if (operator === 'DP' || operator === 'MP') return
    const isText = textOperators.has(operator)
    if (operator === 'm' || operator === 're' || operator === 'BI') this.begun ??= statements.length
    const statement = this.renamed(operator, operands, source)
    if (stateOperators.has(operator)) {
      // The last one counts, and comes after those that it builds on.
      level.operators.delete(operator)
      level.operators.set(operator, statement)
    }
    statements.push(statement)
    if (isText) this.labelPainted(statements.length - 1, true)
    else if (paintingOperators.has(operator) || operator.startsWith('ID')) {
      this.labelPainted(this.begun ?? statements.length - 1)
    }
    if (paintingOperators.has(operator) || operator === 'n' || operator.startsWith('ID')) this.begun = undefined
    if (isText && level.textMode >= firstClippingMode) level.isClippedByText = true
    if (operator === 'Tr') level.textMode = Number(operands[0])
    if (operator === 'cm') level.matrix.multiply(matrixFrom(operands), 'prepend')
    this.noteColor(operator, operands, source)
  }

  private labelPainted(start: number, isText = false): void {
    const { hasMask, fill, stroke, textMode, matrix } = this.level
    const labels: string[] = []
    if (hasMask || fill === 'tiles' || stroke === 'tiles') labels.push(Label.Fixed)
    if (fill === 'forgotten') labels.push(Label.Fill)
    if (stroke === 'forgotten') labels.push(Label.Stroke)
    const scale = Math.sqrt(Math.abs(matrix.a * matrix.d - matrix.b * matrix.c))
    if (isText && outlinedModes.has(textMode) && scale !== 1) {
      labels.push(`${Label.Outline} <</${labelValues.scale} ${PDFNumber.of(scale).toString()}>>`)
    }
    const mode = this.level.blendMode
    if (mode !== undefined) labels.push(`${Label.Blend} <</${labelValues.mode} (${mode})>>`)
    this.label(start, labels)
  }

  private noteColor(operator: string, operands: readonly string[], source: Source): void {
    const kind = this.colorKindOf(operator, operands, source)
    if (!kind) return
    if (operator === operator.toLowerCase()) this.level.fill = kind
    else this.level.stroke = kind
  }

  /** Undefined when the operator chooses none. */
  private colorKindOf(operator: string, operands: readonly string[], source: Source): ColorKind | undefined {
    const name = operands.at(-1) ?? ''
    switch (operator.toLowerCase()) {
      case 'g':
      case 'rg':
      case 'k':
        return 'written'
      case 'cs': {
        const space = this.find('ColorSpace', name, source)
        const isKept = !(space instanceof PDFArray) || ['ICCBased', 'Pattern'].includes(nameOf(space.lookup(0)) ?? '')
        return isKept ? 'written' : 'forgotten'
      }
      case 'scn':
        if (!name.startsWith('/')) return undefined
        return this.find('Pattern', name, source) instanceof PDFStream ? 'tiles' : 'written'
      default:
        return undefined
    }
  }

  /** What the file calls so, or where that stands. */
  private entryOf(kind: ResourceKind, name: string, { resources }: Source): PDFObject | undefined {
    const list = resources.lookup(key(kind))
    const entry = isDictionary(list) ? list.get(key(name.slice(1))) : undefined
    if (entry) this.named.add(entry)
    return entry
  }

  private find(kind: ResourceKind, name: string, source: Source): PDFObject | undefined {
    return this.context.lookup(this.entryOf(kind, name, source))
  }

  /** The statement with the names that things have now. */
  private renamed(operator: string, operands: readonly string[], source: Source): string {
    const kind = operator.startsWith('ID') ? 'ColorSpace' : namedKinds[operator]
    const names = operands.map(text => (kind && text.startsWith('/') ? this.nameOf(kind, text, source) : text))
    return [...names, operator].join(' ')
  }

  /** The name itself for what is none of the resources, such as a colour space that all readers know. */
  private nameOf(kind: ResourceKind, name: string, source: Source): string {
    const known = source.names.get(kind + name)
    if (known !== undefined) return known
    const entry = this.entryOf(kind, name, source)
    const now = entry ? this.resources.add(kind, this.placed(kind, entry, source)) : name
    source.names.set(kind + name, now)
    return now
  }

  private placed(kind: ResourceKind, entry: PDFObject, { place }: Source): PDFObject {
    const pattern = this.context.lookup(entry)
    const isPattern = kind === 'Pattern' && (pattern instanceof PDFDict || pattern instanceof PDFStream)
    return isPattern ? movePattern(this.context, pattern, place) : entry
  }

  private setState(name: string, source: Source): void {
    const { level, context, statements } = this
    const state = this.find('ExtGState', name, source)
    if (!isDictionary(state)) return
    for (const setting of ['ca', 'CA', 'BM', 'SMask']) {
      const value = state.lookup(key(setting))
      if (value) level.settings.set(setting, value)
    }
    const back = isDictionary(state.lookup(key('SMask'))) && level.matrix.inverse()
    if (!back) return void statements.push(`${this.nameOf('ExtGState', name, source)} gs`)
    const own = this.resources.add('ExtGState', moveMask(context, state, level.matrix))
    statements.push(`${written(back)} cm ${own} gs ${written(level.matrix)} cm`)
  }

  private showObject(name: string, source: Source): void {
    const { level, context, resources, statements } = this
    const object = this.find('XObject', name, source)
    if (!(object instanceof PDFStream)) return
    const isForm = nameOf(object.dict.lookup(key('Subtype'))) === 'Form'
    const [left = 0, bottom = 0, right = 1, top = 1] = (isForm && numbersOf(object.dict.lookup(key('BBox')))) || []
    const matrix = isForm ? matrixOf(object.dict).multiply(level.matrix) : level.matrix
    const isTouched = this.isUnderMark(matrix, { left, bottom, right, top })
    if (isTouched && isForm && this.canTakeOver(object, source)) {
      const inner = object.dict.lookup(key('Resources'))
      const own = isDictionary(inner) ? inner : source.resources
      const edge = `${written(matrixOf(object.dict))} cm ${left} ${bottom} ${right - left} ${top - bottom} re W n\n`
      return this.read(
        contentOfStream(object),
        { resources: own, place: matrix, depth: source.depth + 1, names: new Map() },
        edge,
      )
    }
    const isCopied = isTouched && !isForm
    const shown = isCopied
      ? resources.add('XObject', copyPicture(context, object))
      : this.nameOf('XObject', name, source)
    const start = statements.push(`${shown} Do`) - 1
    this.labelPainted(start)
    if (isForm && isTouched) this.label(start, [Label.Fixed])
  }

  private isUnderMark(matrix: Readonly<Matrix2D>, { left, bottom, right, top }: Box): boolean {
    const corners = [left, right].flatMap(x => [bottom, top].map(y => [matrix.mapX(x, y), matrix.mapY(x, y)] as const))
    const [xs, ys] = [corners.map(([x]) => x), corners.map(([, y]) => y)]
    return this.marks.some(
      mark =>
        mark.left < Math.max(...xs) + margin &&
        mark.right > Math.min(...xs) - margin &&
        mark.bottom < Math.max(...ys) + margin &&
        mark.top > Math.min(...ys) - margin,
    )
  }

  /** Whether a form looks the same when its content is a part of the page's. */
  private canTakeOver({ dict }: PDFStream, { depth }: Source): boolean {
    if (depth >= deepestForm || this.length > longestContent || dict.has(key('OC')) || !this.level.isPlain) return false
    if (!dict.has(key('Group'))) return true
    const resources = dict.lookup(key('Resources'))
    const states = isDictionary(resources) ? resources.lookup(key('ExtGState')) : undefined
    const names = isDictionary(states) ? states.keys() : []
    const blends = names.some(name => {
      const state = (states as PDFDict).lookup(name)
      return isDictionary(state) && blendModeOf(state.lookup(key('BM'))) !== undefined
    })
    return !blends
  }

  /** Tells which part of the page's structure begins there, or which layer, but not what is read out for it. */
  private withoutWords([tag = '', ...rest]: readonly string[], source: Source): string {
    if (tag === '/OC') return `${tag} ${this.nameOf('Properties', rest[0] ?? '', source)} BDC`
    const named = this.find('Properties', rest[0] ?? '', source)
    const number = isDictionary(named) ? named.lookup(key('MCID'))?.toString() : rest[rest.indexOf('/MCID') + 1]
    const isKnown = source.depth === 0 && Number.isInteger(Number(number ?? NaN))
    return isKnown ? `${tag} <</MCID ${number}>> BDC` : `${tag} BMC`
  }
}

const matrixFrom = (operands: readonly string[]): Matrix2D => {
  const numbers = operands.map(Number)
  return numbers.length === 6 && numbers.every(Number.isFinite) ? new Matrix2D(...numbers) : new Matrix2D()
}

const written = (matrix: Readonly<Matrix2D>): string =>
  numbersIn(matrix)
    .map(value => PDFNumber.of(value).toString())
    .join(' ')

/** The page shows the same as before. `marks` are in its own space, y upwards. Answers what the file lists of all that it shows. */
export function preparePage(
  { context }: PDFDocument,
  { node }: PDFPage,
  marks: readonly Box[],
): ReadonlySet<PDFObject> {
  const resources = node.Resources() ?? context.obj({})
  const preparation = new ContentPreparation(context, marks)
  preparation.read(contentOfPage(node), { resources, place: new Matrix2D(), depth: 0, names: new Map() })
  preparation.keepDefaultColors(resources)
  node.set(key('Contents'), context.register(context.flateStream(preparation.content)))
  node.set(key('Resources'), preparation.resources.dictionary)
  return preparation.named
}
