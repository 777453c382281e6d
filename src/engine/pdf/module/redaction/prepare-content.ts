/**
 * Rewrites page contents so that the WebAssembly module can remove parts of them. For this the module writes a page
 * completely again, and loses what it doesn't support: some kinds of colours, transformed soft masks and letters that
 * clip other content. Here, such parts are written in a form that the module keeps, or get a label that says how to
 * treat them.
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
import { Matrix2D } from '../../../common/graphics/matrix-2d'
import { isDictionary, asName, asNumbers } from '../annotation-values'
import { contentOfPage, contentOfStream, isOperator, tokensOf } from './content-tokens'
import { type Box, boxAround, overlaps, widened } from './mark-boxes'
import { Label, labelsOfPainted, labelValues } from './paint-labels'
import { blendModeOf, type ColorKind, PaintLevel } from './paint-level'
import { preparedName } from './replacement-texts'
import { type ContentSource, PageResources, type ResourceKind } from './page-resources'
import {
  colorPattern,
  copyPicture,
  hasMask,
  maskScaleOf,
  matrixOf,
  moveMask,
  movePattern,
  numbersIn,
} from './resource-copies'

const key = (name: string): PDFName => PDFName.of(name)

/** First text rendering mode in which letters clip the content after them. */
const firstClippingMode = 4
const deepestForm = 10
/**
 * Largest length of all contents together, in characters. It limits forms that show each other and could grow
 * endlessly.
 */
const longestContent = 50_000_000
/** Length that is added for every content, in characters, so that even empty forms count. */
const leastOfForm = 1000
/**
 * Distance from the origin to the edges of a form that should show everything, in points. A form needs a box, but
 * groups of clipped objects have no edge.
 */
const farAway = 1_000_000
/** Largest distance, in points, at which an object next to a mark still counts as touched. */
const margin = 1

const setOf = (operators: string): ReadonlySet<string> => new Set(operators.split(' '))

const paintingOperators = setOf('f F f* B B* b b* S s sh')
const textOperators = setOf(`Tj TJ ' "`)
/** Operators that set the graphics state. Opacity isn't included, because it applies to a whole form. */
const stateOperators = setOf('w J j M d i ri CS cs SC SCN sc scn G g RG rg K k Tc Tw Tz TL Tf Tr Ts')

const namedKinds: Readonly<Record<string, ResourceKind>> = {
  Tf: 'Font',
  gs: 'ExtGState',
  cs: 'ColorSpace',
  CS: 'ColorSpace',
  scn: 'Pattern',
  SCN: 'Pattern',
  sh: 'Shading',
}

class ContentPreparation {
  readonly resources: PageResources
  private readonly context: PDFContext
  private readonly marks: readonly Box[]
  private readonly statements: string[] = []
  private readonly levels = [new PaintLevel(0)]
  /**
   * Index of the statement that begins the current path or inline picture, or undefined if none is waiting to be
   * painted.
   */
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

  private get level(): PaintLevel {
    return this.levels.at(-1)!
  }

  read(content: string, source: ContentSource, before = ''): void {
    const outside = this.levels.length
    this.length += content.length + leastOfForm
    if (this.length > longestContent) throw new Error('The page shows too much to be redacted')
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
    // Some contents don't restore every state that they have saved.
    while (this.levels.length > outside) this.restore()
  }

  private save(): void {
    this.levels.push(new PaintLevel(this.statements.length, this.level))
    this.statements.push('q')
  }

  private restore(): void {
    const { start, isClippedByText } = this.levels.pop()!
    this.statements.push('Q')
    if (isClippedByText) this.group(start)
  }

  /** Moves all statements from index `start` into a separate form, because they are clipped by letters. */
  private group(start: number): void {
    const { context, level } = this
    const part = this.statements.splice(start).join('\n')
    const state = [...level.operators.values()].join('\n')
    // Some programs don't pass the graphics state on to forms. The form must begin in the coordinates of the page,
    // because patterns depend on them.
    const text = `${written(level.matrix)} cm\n${state}\n${part}`
    const form = context.flateStream(text, {
      Type: 'XObject',
      Subtype: 'Form',
      BBox: [-farAway, -farAway, farAway, farAway],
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

  private readStatement(operator: string, operands: readonly string[], source: ContentSource): void {
    const { level, statements } = this
    if (operator === 'q') return this.save()
    if (operator === 'Do') return this.showObject(operands.at(-1) ?? '', source)
    if (operator === 'gs') return this.setState(operands.at(-1) ?? '', source)
    if (operator === 'BDC') return void statements.push(this.withoutWords(operands, source))
    // Marked points can contain words, too.
    if (operator === 'DP' || operator === 'MP') return
    if (operator === 'm' || operator === 're' || operator === 'BI') this.begun ??= statements.length
    const statement = this.renamed(operator, operands, source)
    if (stateOperators.has(operator)) {
      // Only the last statement of each operator counts. It must come after those that it depends on.
      level.operators.delete(operator)
      level.operators.set(operator, statement)
    }
    const last = statements.push(statement) - 1
    if (textOperators.has(operator)) {
      this.label(last, labelsOfPainted(level, true))
      level.isClippedByText ||= level.textMode >= firstClippingMode
    } else if (paintingOperators.has(operator) || operator.startsWith('ID')) {
      const start = this.begun ?? last
      this.label(start, labelsOfPainted(level))
      // Inline pictures are small, so they are treated as masked without looking for a mask.
      if (operator.startsWith('ID')) this.label(start, [Label.Masked])
      this.begun = undefined
    } else if (operator === 'n') this.begun = undefined
    if (operator === 'Tr') level.textMode = Number(operands[0])
    if (operator === 'cm') level.matrix.multiply(matrixFrom(operands), 'prepend')
    this.noteColor(operator, operands, source)
  }

  private noteColor(operator: string, operands: readonly string[], source: ContentSource): void {
    const kind = this.colorKindOf(operator, operands, source)
    if (!kind) return
    if (operator === operator.toLowerCase()) this.level.fill = kind
    else this.level.stroke = kind
  }

  /**
   * Returns how the WebAssembly module treats the colours after an operator, or undefined if the operator doesn't
   * change this.
   */
  private colorKindOf(operator: string, operands: readonly string[], source: ContentSource): ColorKind | undefined {
    const name = operands.at(-1) ?? ''
    switch (operator.toLowerCase()) {
      case 'g':
      case 'rg':
      case 'k':
        return 'written'
      case 'cs': {
        const space = this.resources.find('ColorSpace', name, source)
        const isKept = !(space instanceof PDFArray) || ['ICCBased', 'Pattern'].includes(asName(space.lookup(0)) ?? '')
        return isKept ? 'written' : 'forgotten'
      }
      case 'scn':
        if (!name.startsWith('/')) return undefined
        return this.resources.find('Pattern', name, source) instanceof PDFStream ? 'tiles' : 'written'
      default:
        return undefined
    }
  }

  /** Returns the statement with the new names of resources. */
  private renamed(operator: string, operands: readonly string[], source: ContentSource): string {
    if (operator.toLowerCase() === 'scn' && operands.length > 1 && operands.at(-1)!.startsWith('/')) {
      return this.colorTiles(operator, operands, source)
    }
    const kind = operator.startsWith('ID') ? 'ColorSpace' : namedKinds[operator]
    const names = operands.map(text =>
      kind && text.startsWith('/') ? this.resources.nameOf(kind, text, source) : text,
    )
    return [...names, operator].join(' ')
  }

  /**
   * Selects a pattern of uncoloured tiles. Its colour is written into a copy of the pattern, because the WebAssembly
   * module would lose it.
   */
  private colorTiles(operator: string, operands: readonly string[], source: ContentSource): string {
    const [choose, name] = [operator.replace('SCN', 'CS').replace('scn', 'cs'), operands.at(-1)!]
    const tiles = this.resources.find('Pattern', name, source)
    const chosen = this.level.operators.get(choose)?.split(' ')[0] ?? ''
    const space = this.resources.lookup('ColorSpace', chosen)
    const base = space instanceof PDFArray ? space.get(1) : undefined
    if (!(tiles instanceof PDFStream) || !base) return [...operands, operator].join(' ')
    const colored = movePattern(
      this.context,
      colorPattern(this.context, tiles, base, operands.slice(0, -1)),
      source.transform,
    )
    return `/Pattern ${choose} ${this.resources.add('Pattern', colored)} ${operator}`
  }

  private setState(name: string, source: ContentSource): void {
    const { level, context, statements } = this
    const state = this.resources.find('ExtGState', name, source)
    if (!isDictionary(state)) return
    for (const setting of ['ca', 'CA', 'BM', 'SMask']) {
      const value = state.lookup(key(setting))
      if (value) level.settings.set(setting, value)
    }
    const back = isDictionary(state.lookup(key('SMask'))) && level.matrix.inverse()
    if (!back) return void statements.push(`${this.resources.nameOf('ExtGState', name, source)} gs`)
    const stateName = this.resources.add('ExtGState', moveMask(context, state, level.matrix))
    statements.push(`${written(back)} cm ${stateName} gs ${written(level.matrix)} cm`)
  }

  private showObject(name: string, source: ContentSource): void {
    const { level, context, resources, statements } = this
    const object = this.resources.find('XObject', name, source)
    // Programs don't show a form inside itself.
    if (!(object instanceof PDFStream) || source.forms.includes(object)) return
    const isForm = asName(object.dict.lookup(key('Subtype'))) === 'Form'
    const [left = 0, bottom = 0, right = 1, top = 1] = (isForm && asNumbers(object.dict.lookup(key('BBox')))) || []
    const matrix = isForm ? matrixOf(object.dict).multiply(level.matrix) : level.matrix
    const isTouched = this.isUnderMark(matrix, { left, bottom, right, top })
    if (isTouched && isForm && this.canTakeOver(object, source)) {
      const inner = object.dict.lookup(key('Resources'))
      const formResources = isDictionary(inner) ? inner : source.resources
      const edge = `${written(matrixOf(object.dict))} cm ${left} ${bottom} ${right - left} ${top - bottom} re W n\n`
      const forms = [...source.forms, object]
      return this.read(
        contentOfStream(object),
        { resources: formResources, transform: matrix, forms, names: new Map() },
        edge,
      )
    }
    const isCopied = isTouched && !isForm
    const shown = isCopied
      ? resources.add('XObject', copyPicture(context, object))
      : this.resources.nameOf('XObject', name, source)
    const start = statements.push(`${shown} Do`) - 1
    this.label(start, labelsOfPainted(level))
    if (!isTouched) return
    if (isForm) this.label(start, [Label.Fixed])
    else if (hasMask(object)) {
      this.label(start, [`${Label.Masked} <</${labelValues.scale} ${maskScaleOf(object)}>>`])
    }
  }

  private isUnderMark(matrix: Readonly<Matrix2D>, { left, bottom, right, top }: Box): boolean {
    const corners = [left, right].flatMap(x => [bottom, top].flatMap(y => [matrix.mapX(x, y), matrix.mapY(x, y)]))
    const near = widened(boxAround(corners), margin)
    return this.marks.some(mark => overlaps(mark, near))
  }

  /** Whether a form looks the same if its content becomes part of the page content. */
  private canTakeOver({ dict }: PDFStream, { forms }: ContentSource): boolean {
    if (forms.length >= deepestForm || dict.has(key('OC')) || !this.level.isPlain) return false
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

  /**
   * Returns the beginning of marked content. It keeps the number in the document structure or the layer, and the
   * replacement text of letters, but no texts that describe the content.
   */
  private withoutWords([tag = '', ...rest]: readonly string[], source: ContentSource): string {
    if (tag === '/OC') return `${tag} ${this.resources.nameOf('Properties', rest[0] ?? '', source)} BDC`
    const named = this.resources.find('Properties', rest[0] ?? '', source)
    const number = isDictionary(named) ? named.lookup(key('MCID'))?.toString() : rest[rest.indexOf('/MCID') + 1]
    const isKnown = source.forms.length === 0 && Number.isInteger(Number(number ?? NaN))
    const replacement = isDictionary(named)
      ? named.lookup(key('ActualText'))?.toString()
      : rest[rest.indexOf('/ActualText') + 1]
    const entries = [
      isKnown ? `/MCID ${number}` : '',
      replacement && isString.test(replacement) ? `/${preparedName} ${replacement}` : '',
    ].join(' ')
    return entries.trim() === '' ? `${tag} BMC` : `${tag} <<${entries}>> BDC`
  }
}

/** Matches the beginning of a string in a content, but not of a dictionary. */
const isString = /^(\(|<(?!<))/

const matrixFrom = (operands: readonly string[]): Matrix2D => {
  const numbers = operands.map(Number)
  return numbers.length === 6 && numbers.every(Number.isFinite) ? new Matrix2D(...numbers) : new Matrix2D()
}

const written = (matrix: Readonly<Matrix2D>): string =>
  numbersIn(matrix)
    .map(value => PDFNumber.of(value).toString())
    .join(' ')

/**
 * Rewrites the content of a page without changing its appearance. `marks` are in the coordinates of the page, with y
 * upwards. Returns the resources that the page uses, as the file lists them.
 */
export function preparePage(
  { context }: PDFDocument,
  { node }: PDFPage,
  marks: readonly Box[],
): ReadonlySet<PDFObject> {
  const resources = node.Resources() ?? context.obj({})
  const preparation = new ContentPreparation(context, marks)
  preparation.read(contentOfPage(node), { resources, transform: new Matrix2D(), forms: [], names: new Map() })
  preparation.resources.keepDefaultColors(resources)
  node.set(key('Contents'), context.register(context.flateStream(preparation.content)))
  node.set(key('Resources'), preparation.resources.dictionary)
  return preparation.resources.named
}
