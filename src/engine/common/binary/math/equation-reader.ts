/*
 * Turns the records of a math paragraph into equations, runs and kept unknown content. Reading is
 * recursive: a paragraph holds equations, an equation is a slot, a slot holds runs and objects,
 * and an object has slots again. All levels use the same stream and record reader, and a callback
 * consumes its record's body before the next record is read. Properties, formatting and tracked
 * changes are collected first, and objects and runs are built once their whole record is known, so
 * the records inside them may come in different orders.
 */
import type { FieldRecord } from '../../base/records/records'
import { BinaryCommonReader, ReadResult } from '../../base/records/type-length-records'
import { CEquation } from '../../../word/math/equation'
import type { MathJustification } from '../../../word/math/math-kinds'
import { buildMathObject, createArgumentRun, type CMathObject } from '../../../word/math/objects/math-object'
import { matrixColumnCount } from '../../../word/math/objects/matrix-columns'
import { CMathMatrixProps } from '../../../word/math/objects/object-props'
import { CMathSlot, slotArgumentSize } from '../../../word/math/slot/math-slot'
import { CMathBreak } from '../../../word/math/text/math-elements'
import {
  CMathRunProps,
  createMathRun,
  propsAfterStart,
  withFontOfEquations,
} from '../../../word/math/text/math-run-props'
import type { ParagraphItem } from '../../../word/text/item-contract'
import { type CReviewInfo, ReviewType } from '../../../word/text/props/review-info'
import type { CRunProps } from '../../../word/text/props/run-props'
import { addText } from '../../../word/text/run/run-content'
import type { CTextRun } from '../../../word/text/run/text-run'
import { storedTextProps } from '../drawing/text-records'
import { ReviewRecord } from '../word/record-numbers'
import { insideChange, readReviewInfo } from '../word/review-info'
import { storedRunProps } from '../word/run-props'
import type { EquationReadForms } from './equation-forms'
import { storedMathObjects, storedMathRunProps, type StoredMathObject } from './equation-props'
import { breakRecords, storedArgumentSize, storedJustification, storedMathText } from './equation-writer'
import { KeptMath } from './kept-math'
import {
  mathCtrl,
  MathContentRecord,
  MathCtrlRecord,
  MathObjectRecord,
  MathParaRecord,
  MathRunRecord,
} from './math-records'

/** Formatting of an object's own symbols, such as brackets, and the tracked change that added or removed the object. */
interface Control {
  /**
   * If formatting is stored more than once, the last record wins.
   */
  pr: Readonly<CRunProps> | undefined
  /**
   * Stays undefined when reading for a comparison.
   */
  reviewInfo: Readonly<CReviewInfo> | undefined
}

/** Reads equations from records. A damaged one is read as far as possible. */
export class DocyMathReader {
  private readonly forms: EquationReadForms
  /**
   * Used again inside its own callbacks, since nested records lie in the same stream.
   */
  private readonly reader: BinaryCommonReader

  constructor(forms: EquationReadForms) {
    this.forms = forms
    this.reader = new BinaryCommonReader(forms.stream)
  }

  /** Returns the equations of a math paragraph and the text between them. Undefined if it has no equation. */
  readMathPara(length: number): readonly ParagraphItem[] | undefined {
    const { stream } = this.forms
    const items: ParagraphItem[] = []
    // Applies to the equations that follow it in the paragraph. An equation before the properties
    // gets undefined.
    let justification: MathJustification | undefined
    this.reader.readRecords(length, (type, bodyLength) => {
      if (type === MathParaRecord.MathParaProps) justification = storedJustification.read(stream, bodyLength)
      else if (type === MathParaRecord.MathEquation) {
        const equation = new CEquation()
        equation.justification = justification
        // The equation gets a single root slot, and its content is corrected only after everything
        // inside has been read.
        equation.fill([this.readSlot(bodyLength)]).correctContent()
        items.push(equation)
      } else if (type === MathParaRecord.MathTextRun) items.push(...[this.forms.readText(bodyLength)].flat())
      else return ReadResult.ReadUnknown
      return ReadResult.ReadOk
    })
    // Text alone isn't enough. With undefined, the caller goes back to the start and treats the
    // paragraph as unreadable.
    return items.some(item => item instanceof CEquation) ? items : undefined
  }

  /** Reads an argument. It has no run if nothing is stored for it. */
  private readSlot(length: number): CMathSlot {
    const { stream } = this.forms
    const slot = new CMathSlot()
    const items: ParagraphItem[] = []
    this.reader.readRecords(length, (type, bodyLength) => {
      // The table of objects is tried first. Runs, argument sizes and unknown records are what
      // remains.
      const object = storedMathObjects.get(type)
      if (object) items.push(this.readObject(object, bodyLength))
      else if (type === MathContentRecord.Run) items.push(...this.readRuns(bodyLength))
      else if (type === MathContentRecord.ArgumentSize) {
        // A size record without a value counts as 0.
        slotArgumentSize.put(slot, storedArgumentSize.read(stream, bodyLength) ?? 0)
      } else {
        // An unknown record becomes an element in a run of its own, with its type and bytes. It
        // thus keeps its place between its neighbours.
        const keptRun = createMathRun()
        keptRun.fill([new KeptMath(type, stream.readBytes(bodyLength))])
        items.push(keptRun)
      }
      return ReadResult.ReadOk
    })
    return slot.fill(items)
  }

  private readObject({ kind, props: form, args, isList, variant }: StoredMathObject, length: number): CMathObject {
    const { stream } = this.forms
    // Can have gaps, because an argument is placed by its type and not by its order in the file.
    const slots: CMathSlot[] = []
    const control: Control = { pr: undefined, reviewInfo: undefined }
    // Replaced when a property record is read. Without one, the initial values are used.
    let props: FieldRecord = form.create()
    this.reader.readRecords(length, (type, bodyLength) => {
      // Gives the slot of an argument. In a fraction, `MathArgDen` has index 1, so it goes to slot
      // 1 even if it is stored first. Lists have a single argument type and append instead.
      const index = args.indexOf(type)
      if (type === MathObjectRecord.Props) {
        // The control lies among the properties. It has to be taken out here, or it would be kept
        // as an unknown property.
        props = form.read(stream, bodyLength, (property, valueLength) => {
          if (property !== mathCtrl) return ReadResult.ReadUnknown
          this.readControl(control, valueLength)
          return ReadResult.ReadOk
        })
      } else if (index >= 0) slots[isList ? slots.length : index] = this.readSlot(bodyLength)
      else if (type === MathObjectRecord.NaryCtrl) this.readControl(control, bodyLength)
      else return ReadResult.ReadUnknown
      return ReadResult.ReadOk
    })
    // Must come after the records, because reading the properties replaces `props`, and before
    // `share()`. A `LowerLimit` record, for example, gets `LimitKind.Lower`.
    if (variant !== undefined) Reflect.set(props, 'kind', variant)
    // A gap counts as a slot here: if just the second argument of a fraction was stored, the
    // length is already 2.
    const count = neededSlots(props, slots.length, args.length)
    // Gaps and missing arguments become new empty slots, so the object gets as many slots as it
    // needs even from incomplete records.
    const object = buildMathObject(kind, {
      props: props.share(),
      slots: Array.from({ length: count }, (_, i) => slots[i] ?? new CMathSlot()),
    })
    // Without stored formatting, the object keeps what it was built with.
    if (control.pr) object.pr = control.pr
    object.reviewInfo = control.reviewInfo
    // Comes last, since the new run is made from the object, whose formatting and change are set
    // by now.
    for (const slot of object.arguments) if (slot.content.length === 0) slot.fill([createArgumentRun(object)])
    return object
  }

  private readControl(control: Control, length: number): void {
    const { stream, isComparison } = this.forms
    this.reader.readRecords(length, (type, bodyLength) => {
      if (type === MathCtrlRecord.CtrlRunProps) control.pr = this.readRunProps(false, bodyLength)
      else if (type === MathCtrlRecord.CtrlDrawingRunProps) control.pr = this.readRunProps(true, bodyLength)
      else if (type === MathCtrlRecord.CtrlIns || type === MathCtrlRecord.CtrlDel) {
        // The record's type, not its body, says whether this is an insertion or a removal, so
        // `Type` is set before the info is shared.
        const info = readReviewInfo(stream, bodyLength)
        info.Type = type === MathCtrlRecord.CtrlIns ? ReviewType.Added : ReviewType.Removed
        // In a comparison the record is still read, which moves the stream past it, but its change
        // is dropped.
        if (!isComparison) control.reviewInfo = joinedChange(control.reviewInfo, info.share())
      } else return ReadResult.ReadUnknown
      return ReadResult.ReadOk
    })
  }

  private readRunProps(isDrawing: boolean, length: number): Readonly<CRunProps> | undefined {
    const { forms } = this
    // Formatting in the format of the surrounding text goes through the caller's reader. Otherwise
    // the other format is read directly: a drawing record in ordinary text uses `storedTextProps`.
    // The comparison with `true` makes a missing `isDrawing` count as false.
    if (isDrawing === (forms.isDrawing === true)) return forms.readRunProps(length)
    return (isDrawing ? storedTextProps : storedRunProps).read(forms.stream, length).share()
  }

  private readRuns(length: number): readonly CTextRun[] {
    const runs: CTextRun[] = []
    // Filled completely before any run is made, because formatting and changes apply to all runs
    // that come from this record.
    const found: FoundRun = { pr: undefined, math: undefined, text: '', breaks: [], reviewInfo: undefined }
    this.readMathRunContent(length, found)
    // The first run takes the math properties as stored, and later ones take what
    // `propsAfterStart` leaves of them.
    const add = (): CTextRun => {
      const run = createMathRun(undefined, runs.length > 0 && found.math ? propsAfterStart(found.math) : found.math)
      if (found.pr) run.pr = withFontOfEquations(found.pr)
      run.reviewInfo = found.reviewInfo
      runs.push(run)
      return run
    }
    // A record with text and two breaks gives three runs, the text first. One with breaks alone
    // gets no text run, but an empty record still gives one empty run.
    if (found.text !== '' || found.breaks.length === 0) addText(add(), found.text)
    for (const element of found.breaks) add().fill([element])
    return runs
  }

  /** Reads the content of a run into `found`, including what is inside tracked changes. */
  private readMathRunContent(length: number, found: FoundRun): void {
    const { stream, isComparison } = this.forms
    this.reader.readRecords(length, (type, bodyLength) => {
      // Compared with undefined below, not tested for truth, so that a kind with the value 0 would
      // also count.
      const breakKind = breakRecords.get(type)
      // Several text records are joined, including those inside tracked changes.
      if (type === MathRunRecord.MathRunText) found.text += storedMathText.read(stream, bodyLength) ?? ''
      else if (type === MathRunRecord.MathRunProps) {
        const props = storedMathRunProps.read(stream, bodyLength)
        if (props instanceof CMathRunProps) found.math = props.share()
      } else if (type === MathRunRecord.MathRunWordProps) found.pr = this.readRunProps(false, bodyLength)
      else if (type === MathRunRecord.MathRunDrawingProps) found.pr = this.readRunProps(true, bodyLength)
      else if (breakKind !== undefined) found.breaks.push(new CMathBreak(breakKind))
      else if (type === MathRunRecord.MathRunInsert || type === MathRunRecord.MathRunDelete) {
        // The content of the change is read into the same `found`, so a change nested in it has
        // already set `found.reviewInfo` when this call returns.
        const info = readReviewInfo(stream, bodyLength, (inner, innerLength) => {
          if (inner !== ReviewRecord.MathContent) return ReadResult.ReadUnknown
          this.readMathRunContent(innerLength, found)
          return ReadResult.ReadOk
        })
        info.Type = type === MathRunRecord.MathRunInsert ? ReviewType.Added : ReviewType.Removed
        // What was found so far is the inner change, and this one surrounds it. Swapping the
        // arguments would turn the nesting around.
        if (!isComparison) found.reviewInfo = insideChange(found.reviewInfo, info.share())
      } else return ReadResult.ReadUnknown
      return ReadResult.ReadOk
    })
  }
}

/**
 * Collects a run's content across nested calls of `readMathRunContent`.
 */
interface FoundRun {
  pr: Readonly<CRunProps> | undefined
  math: Readonly<CMathRunProps> | undefined
  text: string
  readonly breaks: CMathBreak[]
  reviewInfo: Readonly<CReviewInfo> | undefined
}

/**
 * Combines two tracked changes of an object, which files have side by side: the object was first added, then removed.
 */
function joinedChange(before: Readonly<CReviewInfo> | undefined, info: Readonly<CReviewInfo>): Readonly<CReviewInfo> {
  // A single change needs no combining.
  if (!before) return info
  // Sorts the two by type, so the result is the same whichever comes first in the file.
  const [added, removed] = info.Type === ReviewType.Removed ? [before, info] : [info, before]
  // The removal goes inside the insertion, the same nesting that runs have in files.
  return insideChange(removed, added)
}

/** Returns the number of slots that an object needs. The last row of a matrix is filled up. */
export function neededSlots(props: FieldRecord, count: number, least: number): number {
  // The count passed on is at least 1, even for a matrix without stored arguments. Other objects
  // use one column, so their count isn't rounded.
  const columns = props instanceof CMathMatrixProps ? matrixColumnCount(props, Math.max(count, 1)) : 1
  // A matrix of 3 columns with 7 stored slots needs ceil(7 / 3) * 3 = 9. A fraction with one
  // stored slot needs max(1, 2) = 2.
  return Math.max(Math.ceil(count / columns) * columns, least)
}
