import { type PDFContext, PDFDict, PDFName, type PDFObject, PDFRef, PDFStream } from '@cantoo/pdf-lib'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import { isDictionary, numbersOf } from './annotation-values'
import { tokensOf } from './content-tokens'

const key = (name: string): PDFName => PDFName.of(name)

export type ResourceKind = 'Font' | 'ExtGState' | 'ColorSpace' | 'Pattern' | 'Shading' | 'XObject' | 'Properties'

/** The matrix that a dictionary gives its own things. */
export const matrixOf = (dictionary: PDFDict): Matrix2D =>
  new Matrix2D(...(numbersOf(dictionary.lookup(key('Matrix'))) ?? []))

export const numbersIn = ({ a, b, c, d, e, f }: Readonly<Matrix2D>): number[] => [a, b, c, d, e, f]

/** Fonts, pictures and whatever else a content names, each under a name that means nothing else on the page. */
export class PageResources {
  readonly dictionary: PDFDict
  private readonly context: PDFContext
  private count = 0

  constructor(context: PDFContext) {
    this.context = context
    this.dictionary = context.obj({})
  }

  /** Answers the name, as contents write it. */
  add(kind: ResourceKind, entry: PDFObject): string {
    const name = `Own${++this.count}`
    // The module forgets what is no object of its own.
    this.listOf(kind).set(key(name), entry instanceof PDFRef ? entry : this.context.register(entry))
    return `/${name}`
  }

  /** What a name of the file means that programs look for by themselves. */
  keep(kind: ResourceKind, name: PDFName, entry: PDFObject): void {
    this.listOf(kind).set(name, entry)
  }

  private listOf(kind: ResourceKind): PDFDict {
    const known = this.dictionary.lookup(key(kind))
    if (isDictionary(known)) return known
    const list: PDFDict = this.context.obj({})
    this.dictionary.set(key(kind), list)
    return list
  }

  /** What this content names, and nothing else. */
  usedBy(content: string): PDFDict {
    const names = new Set(Array.from(tokensOf(content)).filter(text => text.startsWith('/')))
    const used: PDFDict = this.context.obj({})
    for (const [kind, list] of this.dictionary.entries()) {
      const own: PDFDict = this.context.obj({})
      for (const [name, entry] of (list as PDFDict).entries()) {
        if (!names.has(name.toString())) continue
        // The module remembers where it has met a pattern first, and shows it there everywhere.
        const copy = kind === key('Pattern') && this.context.lookup(entry)?.clone(this.context)
        own.set(name, copy ? this.context.register(copy) : entry)
      }
      used.set(kind, own)
    }
    return used
  }
}

/** A picture that can lose a part without others that look the same. */
export function copyPicture(context: PDFContext, picture: PDFStream): PDFStream {
  const copy = picture.clone(context) as PDFStream
  for (const name of ['Alternates', 'OPI', 'PieceInfo', 'Metadata', 'AF']) copy.dict.delete(key(name))
  for (const name of ['SMask', 'Mask']) {
    const mask = copy.dict.lookup(key(name))
    if (mask instanceof PDFStream) copy.dict.set(key(name), context.register(mask.clone(context)))
  }
  return copy
}

/** The same pattern for a content that stands elsewhere. Its matrix leads to the space in which the content begins. */
export function movePattern(context: PDFContext, pattern: PDFDict | PDFStream, place: Readonly<Matrix2D>): PDFObject {
  const copy = pattern.clone(context) as PDFDict | PDFStream
  const dictionary = copy instanceof PDFStream ? copy.dict : copy
  dictionary.set(key('Matrix'), context.obj(numbersIn(matrixOf(dictionary).multiply(place))))
  return copy
}

/** The same state with its soft mask moved: the module takes all masks as if they stood on the bare page. */
export function moveMask(context: PDFContext, state: PDFDict, place: Readonly<Matrix2D>): PDFDict {
  const copy = state.clone(context)
  const mask = copy.lookup(key('SMask'), PDFDict).clone(context)
  const group = mask.lookup(key('G'))
  if (group instanceof PDFStream) {
    const moved = group.clone(context) as PDFStream
    moved.dict.set(key('Matrix'), context.obj(numbersIn(matrixOf(moved.dict).multiply(place))))
    mask.set(key('G'), context.register(moved))
  }
  copy.set(key('SMask'), mask)
  return copy
}
