/** The binary form of a diagram's layout, colours and style. */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { DrawingBinaryReader, DrawingBinaryWriter } from '../../base/records/attribute-block-records'
import {
  attributeBlock,
  attributesAlone,
  countedRecords,
  repeated,
  UnreadRecords,
  writeUnread,
} from '../../base/records/forms'
import { Form } from '../../base/records/form'
import { bool, converted, enumeration, int32, string, type Kind } from '../../base/records/records'
import type { Variant } from '../../drawing/format/field-kinds'
import { deepestNesting } from '../../drawing/objects/drawing-props'
import { AxisType, ElementType, VariableName } from '../../SmartArts/model/codes'
import { CSmartArtColorList, CSmartArtColorsDef, CSmartArtColorStyleLabel } from '../../SmartArts/model/colours'
import {
  CSmartArtAdjustment,
  CSmartArtAlg,
  CSmartArtCategory,
  CSmartArtChoose,
  CSmartArtConstraint,
  CSmartArtElse,
  CSmartArtForEach,
  CSmartArtIf,
  CSmartArtLayoutDef,
  CSmartArtLayoutNode,
  CSmartArtParam,
  CSmartArtPresOf,
  CSmartArtRule,
  CSmartArtShapeReference,
  CSmartArtText,
  LayoutElementKind as kind,
  type CSmartArtContainer,
} from '../../SmartArts/model/layout-definition'
import { CSmartArtStyleDef, CSmartArtStyleLabel } from '../../SmartArts/model/styles'
import { storedDrawingColor } from '../drawing/color-records'
import { storedStyle } from '../drawing/shape-properties'
import { storedData, storedVariables } from './data-records'

// Numbers count from 0, in the order of the published schema. Attributes and records are counted separately.

const storedText = attributeBlock(CSmartArtText, { lang: 0, val: 1 })
const storedCategories = countedRecords(attributeBlock(CSmartArtCategory, { type: 0, pri: 1 }))
/** Records that all definitions begin with. */
const head = { title: [0, storedText], desc: [1, storedText], catLst: [2, storedCategories] } as const

// Layouts

const iteration = {
  name: 0,
  st: [1, repeated(int32)],
  step: [2, repeated(int32)],
  hideLastTrans: [3, repeated(bool)],
  cnt: [4, repeated(int32)],
  axis: [5, repeated(enumeration(AxisType))],
  ptType: [6, repeated(enumeration(ElementType))],
} as const

/**
 * Serves here only to translate between a variable and its name.
 */
const variableNames = enumeration(VariableName)
/**
 * Stored as text, whereas the axis and point type of an iteration go through their enumerations
 * directly.
 */
const variableName: Kind<VariableName> = converted<VariableName, string>(
  string,
  name => String(variableNames.toPlain(name)),
  text => variableNames.fromPlain(text),
)

/**
 * Constraints and rules share these first four numbers and then go their own ways: 4 is refType in
 * a constraint but val in a rule.
 */
const targets = { type: 0, for: 1, forName: 2, ptType: 3 } as const
const storedAlgorithm = attributeBlock(
  CSmartArtAlg,
  { type: 0, rev: 1 },
  { param: [0, countedRecords(attributeBlock(CSmartArtParam, { type: 0, val: 1 }))] },
)
const storedShape = attributeBlock(
  CSmartArtShapeReference,
  { type: 0, rot: 1, zOrderOff: 2, hideGeom: 3, lkTxEntry: 4, blipPhldr: 5 },
  { adjLst: [0, countedRecords(attributeBlock(CSmartArtAdjustment, { idx: 0, val: 1 }))] },
)
const storedConstraints = countedRecords(
  attributeBlock(CSmartArtConstraint, {
    ...targets,
    refType: 4,
    refFor: 5,
    refForName: 6,
    refPtType: 7,
    op: 8,
    fact: 9,
    val: 10,
  }),
)
const storedRules = countedRecords(attributeBlock(CSmartArtRule, { ...targets, val: 4, fact: 5, max: 6 }))
/**
 * Uses numbers 0 to 6 of the iteration and nothing else. Loops and conditions add ref as 7 to the
 * same set.
 */
const storedPresOf = attributeBlock(CSmartArtPresOf, iteration)

/** Number of nested containers that are being read. */
let depth = 0

/**
 * File format of a container. It has up to six single records, then iterations, choices and layout nodes in any order.
 */
class ContainerForm<Container extends CSmartArtContainer> extends Form<Container> {
  /**
   * Handles the container's own attributes only. The child records that follow them are left to
   * this class.
   */
  private readonly attributes: Form<Container>

  constructor(type: new () => Container, attributes: Form<Container>) {
    super(type)
    this.attributes = attributes
  }

  /**
   * Writes the attributes, the single records, the elements and at last the records that were kept
   * unread. Reading expects the attributes first but takes the records in any order.
   */
  write(stream: MemoryStream, container: Container): void {
    this.attributes.write(stream, container)
    const writer = new DrawingBinaryWriter(stream)
    // Pairs a record number with the form that writes its content, so the single records and the
    // elements below go the same way.
    const write = <Value>(type: number, form: Kind<Value, unknown>, value: Value | undefined): void =>
      writer.writeChild(type, value, child => form.write(stream, child))
    const { alg, shape, presOf, constrLst, ruleLst, varLst, list = [] } = container
    write(kind.alg, storedAlgorithm, alg)
    write(kind.shape, storedShape, shape)
    write(kind.presOf, storedPresOf, presOf)
    write(kind.constrLst, storedConstraints, constrLst)
    write(kind.ruleLst, storedRules, ruleLst)
    write(kind.varLst, storedVariables, varLst)
    // The order of the elements is part of the layout and is kept. The type of an element is both
    // its record number and its key in elementForms, so a new kind of element has to be entered
    // there before it can be written.
    for (const element of list) write(element.type, elementForms.get(element.type)!, element)
    writeUnread(stream, container)
  }

  /**
   * Fills a container from the stream. Nested containers come back to this method through
   * elementForms, so the calls go as deep as the layout is nested.
   */
  readFields(stream: BinaryStreamReader, container: Container): void {
    this.attributes.readFields(stream, container)
    const unread = new UnreadRecords(stream)
    const elements: Variant[] = []
    // The counter is shared by all containers. A child is read inside readChildren of its parent,
    // so the number here is the current depth: 1 for the outermost container, 2 for one directly
    // inside it. It is lowered again once all children are done.
    depth++
    new DrawingBinaryReader(stream).readChildren(type => {
      // A record begins with its length. Reading is confined to that many bytes, so a form that
      // takes bytesLeft gets the rest of its own record and not that of the whole stream.
      const read = <Value>(form: Kind<Value, unknown>): Value | undefined => {
        const length = stream.readUInt32()
        return stream.readWithin(length, () => form.read(stream, stream.bytesLeft))
      }
      // At the limit, nested elements are no longer decoded but kept as unread records, which
      // bounds the recursion. If the limit were 3, containers at depths 1 and 2 would decode their
      // elements and one at depth 3 would keep them raw. A choice does not count by itself, only
      // the branches in it do.
      const elementForm = depth < deepestNesting ? elementForms.get(type) : undefined
      if (elementForm) {
        const element = read(elementForm)
        if (element) elements.push(element)
      } else if (type === kind.alg) container.alg = read(storedAlgorithm)
      else if (type === kind.shape) container.shape = read(storedShape)
      else if (type === kind.presOf) container.presOf = read(storedPresOf)
      else if (type === kind.constrLst) container.constrLst = read(storedConstraints)
      else if (type === kind.ruleLst) container.ruleLst = read(storedRules)
      else if (type === kind.varLst) container.varLst = read(storedVariables)
      else unread.add()
    })
    depth--
    // A container without elements keeps its list unset; write treats that as an empty list.
    if (elements.length > 0) container.list = elements
    // Keeps the records that were not decoded with the container, so that write can put them back.
    // They then follow all the known ones, wherever they stood before.
    unread.addTo(container)
  }
}

const storedLayoutNode = new ContainerForm(
  CSmartArtLayoutNode,
  attributesAlone(CSmartArtLayoutNode, { name: 0, styleLbl: 1, chOrder: 2, moveWith: 3 }),
)
/**
 * ref takes 7, the first number after those of the iteration.
 */
const storedForEach = new ContainerForm(CSmartArtForEach, attributesAlone(CSmartArtForEach, { ...iteration, ref: 7 }))
/**
 * A condition has the numbers of a loop and adds its comparison from 8 on. Its argument is a
 * variable, stored by name.
 */
const storedIf = new ContainerForm(
  CSmartArtIf,
  attributesAlone(CSmartArtIf, { ...iteration, ref: 7, op: 8, func: 9, val: 10, arg: [11, variableName] }),
)
const storedElse = new ContainerForm(CSmartArtElse, attributesAlone(CSmartArtElse, { name: 0 }))
/**
 * Not a container itself: it has a counted list of conditions and at most one other branch. Those
 * branches are containers, so a choice can hold further choices.
 */
const storedChoose = attributeBlock(
  CSmartArtChoose,
  { name: 0 },
  { if: [0, countedRecords(storedIf)], else: [1, storedElse] },
)

/**
 * The containers look this map up only while reading or writing, when the module has finished
 * loading. That is why it can stand after the class and refer to forms built from it.
 */
const elementForms: ReadonlyMap<number, Kind<Variant, unknown>> = new Map<number, Kind<Variant, unknown>>([
  [kind.layoutNode, storedLayoutNode],
  [kind.forEach, storedForEach],
  [kind.choose, storedChoose],
])

/**
 * The layout tree starts at one root node, whose record number comes from the same list of kinds
 * as that of a nested node. The other records take 0 to 5.
 */
export const storedLayoutDefinition = attributeBlock(
  CSmartArtLayoutDef,
  { uniqueId: 0, minVer: 1, defStyle: 2 },
  {
    ...head,
    sampData: [3, storedData],
    styleData: [4, storedData],
    clrData: [5, storedData],
    layoutNode: [kind.layoutNode, storedLayoutNode],
  },
)

// Colours and styles

const storedColors = attributeBlock(
  CSmartArtColorList,
  { meth: 0, hueDir: 1 },
  { list: [0, countedRecords(storedDrawingColor)] },
)

/**
 * The shared records use 0 to 2, so the labels come at 3. Each label has its own colour lists for
 * fills, lines and effects, and the same again for text.
 */
export const storedColorDefinition = attributeBlock(
  CSmartArtColorsDef,
  { uniqueId: 0, minVer: 1 },
  {
    ...head,
    styleLbl: [
      3,
      countedRecords(
        attributeBlock(
          CSmartArtColorStyleLabel,
          { name: 0 },
          {
            effectClrLst: [0, storedColors],
            fillClrLst: [1, storedColors],
            linClrLst: [2, storedColors],
            txEffectClrLst: [3, storedColors],
            txFillClrLst: [4, storedColors],
            txLinClrLst: [5, storedColors],
          },
        ),
      ),
    ],
  },
)

/**
 * The labels again follow the shared records at 3, but here each holds formatting in place of
 * colour lists.
 */
export const storedStyleDefinition = attributeBlock(
  CSmartArtStyleDef,
  { uniqueId: 0, minVer: 1 },
  {
    ...head,
    styleLbl: [
      3,
      countedRecords(
        attributeBlock(CSmartArtStyleLabel, { name: 0 }, { scene3d: 0, sp3d: 1, txPr: 2, style: [3, storedStyle] }),
      ),
    ],
  },
)
