/*
 * Turns an equation into nested records on one stream, for text documents as well as drawings. The
 * root slot is written first; a slot passes its objects to `writeObject` and its text runs to
 * `writeMathRun`, and an object comes back to `writeSlot` for its arguments, so the recursion
 * follows the tree of the equation. Which record an object gets, and how its properties are
 * stored, is looked up in `storedMathObjects`. Run properties go through the `forms` of the
 * caller, which also tell whether the target is a drawing.
 */
import { enumeration, sbyte, string } from '../../base/records/records'
import { BinaryCommonWriter } from '../../base/records/type-length-records'
import type { CEquation } from '../../../word/math/equation'
import { MathJustification, type MathKind } from '../../../word/math/math-kinds'
import type { CMathObject } from '../../../word/math/objects/math-object'
import { CMathMatrixObj } from '../../../word/math/objects/matrix'
import { CMathEquationArrayProps, CMathFenceProps, CMathMatrixProps } from '../../../word/math/objects/object-props'
import type { CMathSlot } from '../../../word/math/slot/math-slot'
import { isObject } from '../../../word/math/slot/slot-layout'
import { CMathBreak } from '../../../word/math/text/math-elements'
import { mathPropsOf, newMathRunProps, propsAfterStart } from '../../../word/math/text/math-run-props'
import { isTextRun } from '../../../word/text/cursor/content-pos'
import { BreakKind } from '../../../word/text/item-contract'
import { type CReviewInfo, ReviewType } from '../../../word/text/props/review-info'
import { noRunProps } from '../../../word/text/run/recorded-run-props'
import type { CRunElement } from '../../../word/text/run/run-element'
import type { CTextRun } from '../../../word/text/run/text-run'
import { ReviewRecord } from '../word/record-numbers'
import { writeReviewed, writeReviewInfo } from '../word/review-info'
import type { EquationWriteForms } from './equation-forms'
import { oneValue, storedMathObjects, storedMathRunProps, type StoredMathObject } from './equation-props'
import { KeptMath } from './kept-math'
import {
  mathCtrl,
  MathContentRecord,
  MathCtrlRecord,
  MathObjectRecord,
  MathParaRecord,
  MathRunRecord,
} from './math-records'

export const storedJustification = oneValue(enumeration(MathJustification))
export const storedArgumentSize = oneValue(sbyte)
export const storedMathText = oneValue(string)

const { MathRunInsert, MathRunDelete, MathBreakPage, MathBreakLine, MathBreakColumn } = MathRunRecord

/** Record types of tracked changes. In equations, moved text is stored as removed and added. */
const reviewedRuns = { Ins: MathRunInsert, Del: MathRunDelete, MoveFrom: MathRunDelete, MoveTo: MathRunInsert }

/**
 * Keyed by record number. `writeRunPart` searches it the other way round, by kind, so each kind
 * may appear only once.
 */
export const breakRecords: ReadonlyMap<number, BreakKind> = new Map([
  [MathBreakPage, BreakKind.Page],
  [MathBreakLine, BreakKind.Line],
  [MathBreakColumn, BreakKind.Column],
])

/** Writes equations as records. Run properties are written in the format of the surrounding text. */
export class DocyMathWriter {
  private readonly forms: EquationWriteForms
  private readonly writer: BinaryCommonWriter

  constructor(forms: EquationWriteForms) {
    this.forms = forms
    this.writer = new BinaryCommonWriter(forms.stream)
  }

  /** Writes the body of a math paragraph with one equation. */
  writeEquation({ justification, root }: CEquation): void {
    const { writer } = this
    if (justification !== undefined) {
      writer.writeItem(MathParaRecord.MathParaProps, () => storedJustification.write(writer.stream, justification))
    }
    writer.writeItem(MathParaRecord.MathEquation, () => this.writeSlot(root))
  }

  private writeSlot({ argumentSize, content }: CMathSlot): void {
    const { writer } = this
    // The size shares the record list with the content and comes before it. A size of 0 gets no
    // record.
    if (argumentSize !== 0) writer.writeValue(MathContentRecord.ArgumentSize, storedArgumentSize, argumentSize)
    for (const item of content) {
      if (isObject(item)) this.writeObject(item)
      else if (isTextRun(item)) this.writeMathRun(item)
    }
  }

  private writeObject(object: CMathObject): void {
    const found = storedObjectOf(object)
    // An object without a stored form gets no record of its own. The text runs that
    // `releaseContent` returns go straight into the surrounding slot instead.
    if (!found) {
      for (const item of object.releaseContent()) if (isTextRun(item)) this.writeMathRun(item)
      return
    }
    const { writer } = this
    const [type, { props, args, isList }] = found
    writer.writeItem(type, () => {
      writer.writeItem(MathObjectRecord.Props, () => {
        props.write(writer, propsForFile(object))
        // The control record belongs inside the properties record, where number 0 is reserved for
        // it.
        this.writeControl(object)
      })
      object.arguments.forEach((slot, i) => {
        // In a list every slot uses the first record number, so four slots give four records of
        // the same number and only their order tells them apart. Otherwise slot 1 takes `args[1]`,
        // and a slot without an entry in `args` is not written.
        const record = args[isList ? 0 : i]
        if (record !== undefined) writer.writeItem(record, () => this.writeSlot(slot))
      })
    })
  }

  private writeControl({ pr, reviewInfo }: CMathObject): void {
    if (!pr.hasAny() && !reviewInfo) return
    const { writer, forms } = this
    writer.writeItem(mathCtrl, () => {
      // Written even if `pr` is empty, as a tracked change alone is enough to get here.
      forms.writeRunProps(forms.isDrawing ? MathCtrlRecord.CtrlDrawingRunProps : MathCtrlRecord.CtrlRunProps, pr)
      for (const info of changesIn(reviewInfo)) {
        // Any type other than a removal is stored as an insertion.
        const type = info.Type === ReviewType.Removed ? MathCtrlRecord.CtrlDel : MathCtrlRecord.CtrlIns
        writer.writeItem(type, () => writeReviewInfo(writer, info))
      }
    })
  }

  /** Writes a run. Breaks and unknown elements get records of their own. */
  private writeMathRun(run: CTextRun): void {
    const { elements } = run
    // `start` is the index of the first element not written yet. For a, b, break, c the loop
    // writes [a, b] at index 2, sets `start` to 3 and writes the break alone; the c follows after
    // the loop. If the break comes last, `start` equals the length and no empty run is added
    // behind it.
    let start = 0
    elements.forEach((element, i) => {
      if (!(element instanceof CMathBreak) && !(element instanceof KeptMath)) return
      // Two breaks in a row leave nothing between them, so no empty part is written there.
      if (i > start) this.writeRunPart(run, elements.slice(start, i))
      start = i + 1
      if (element instanceof CMathBreak) this.writeRunPart(run, [element])
      else this.writer.writeItem(element.type, () => this.writer.stream.writeBytes(element.body))
    })
    // An empty run is written too. It sets the formatting of text typed there, and the size of the symbols of objects.
    if (start < elements.length || elements.length === 0) this.writeRunPart(run, elements.slice(start))
  }

  private writeRunPart(run: CTextRun, elements: readonly CRunElement[]): void {
    const { writer, forms } = this
    // Taken from the whole run, so each part of a split run carries the same tracked change.
    const { reviewInfo } = run
    // The formatting of new runs, which most runs have, is left out.
    const pr = run.pr.isEqual(newMathRunProps, true) ? noRunProps : run.pr
    writer.writeItem(MathContentRecord.Run, () =>
      writeReviewed(
        writer,
        reviewInfo,
        reviewedRuns,
        () => {
          // Text documents have these properties before the math properties, drawings have theirs
          // after them. A run gets only one of the two records.
          if (!forms.isDrawing) forms.writeRunProps(MathRunRecord.MathRunWordProps, pr)
          const props = mathPropsOf(run)
          // Only the part that begins with the run's first element keeps all properties; later
          // parts get those that `propsAfterStart` leaves. In an empty run both sides are
          // undefined and therefore equal, so it keeps all of them too.
          const ownProps = elements[0] === run.elements[0] ? props : propsAfterStart(props)
          writer.writeItem(MathRunRecord.MathRunProps, () => storedMathRunProps.write(writer, ownProps))
          if (forms.isDrawing) forms.writeRunProps(MathRunRecord.MathRunDrawingProps, pr)
          const [first] = elements
          // `writeMathRun` puts a break into a part of its own, so looking at the first element is
          // enough.
          if (first instanceof CMathBreak) {
            // A kind that isn't in the map finds nothing, and the default makes it a line break.
            const [record = MathBreakLine] = [...breakRecords].find(([, kind]) => kind === first.breakKind) ?? []
            writer.writeItem(record, () => {})
          } else writer.writeValue(MathRunRecord.MathRunText, storedMathText, textOf(elements))
        },
        ReviewRecord.MathContent,
      ),
    )
  }
}

function textOf(elements: readonly CRunElement[]): string {
  // Elements without a code point add nothing to the text. Code points above 0xFFFF, such as many
  // math letters, become two UTF-16 units.
  return elements.map(({ codePoint }) => (codePoint === undefined ? '' : String.fromCodePoint(codePoint))).join('')
}

function storedObjectOf({ kind, props }: CMathObject): readonly [number, StoredMathObject] | undefined {
  // Properties without a `kind` count as variant 0. An entry without a variant matches on the
  // object's kind alone, and the first match wins, so the order of `storedMathObjects` matters.
  const variant: unknown = Reflect.get(props, 'kind') ?? 0
  return [...storedMathObjects].find(
    ([, stored]) => stored.kind === (kind as MathKind) && (stored.variant === undefined || stored.variant === variant),
  )
}

/** Returns the properties of an object for a file, which also stores the number of arguments. */
function propsForFile(object: CMathObject) {
  // The counts are assigned to a copy, because the properties of the open equation must not change
  // when it is saved. Delimiters with three slots get a `slotCount` of 3. Other kinds return their
  // own properties, which callers may only read.
  const { props, content } = object
  const { length } = content
  if (props instanceof CMathFenceProps) return Object.assign(props.copy(), { slotCount: length })
  if (props instanceof CMathEquationArrayProps) return Object.assign(props.copy(), { rowCount: length })
  if (!(props instanceof CMathMatrixProps) || !(object instanceof CMathMatrixObj)) return props
  return Object.assign(props.copy(), {
    rowCount: object.rows.length,
    columnSpacing: props.columnSpacing || undefined,
  })
}

/** Returns the tracked changes of an object. There are two if one user has added it and another has removed it. */
function changesIn(info: Readonly<CReviewInfo> | undefined): readonly Readonly<CReviewInfo>[] {
  if (!info) return []
  const { Type, PrevType, PrevInfo } = info
  // The older addition comes first, so `writeControl` stores the insertion before the removal.
  return Type === ReviewType.Removed && PrevType === ReviewType.Added && PrevInfo ? [PrevInfo, info] : [info]
}
