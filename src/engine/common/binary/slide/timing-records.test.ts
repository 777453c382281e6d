/*
 * Checks the binary form of animation trees and the preset texts that hold single effects. Trees
 * are built from model classes, written by `bytesOf` and read again by `read`, then compared as
 * plain objects or as bytes. `treeBuilders` supplies the place where a record type occurs in a
 * tree, so that its fields can be tested one at a time. Further cases cover random and damaged
 * input, the depth limit, exact attribute numbers and the printed table of presets.
 */
import { describe, expect, test, vi } from 'vitest'
import { Random } from '../../../../../test/random'
import { randomBytes, recordWith } from '../../../../../test/random-records'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { MemoryStream } from '../../base/memory-stream'
import type { FieldRecord } from '../../base/records/records'
import { drawingColor, rgbColor } from '../../drawing/format/colors'
import * as behaviours from '../../../slide/model/timing/behaviours'
import * as builds from '../../../slide/model/timing/builds'
import * as containers from '../../../slide/model/timing/time-nodes'
import * as props from '../../../slide/model/timing/time-node-props'
import { timeNode, type TimeNode } from '../../../slide/model/timing/time-node-props'
import { PresetClass } from '../../../slide/model/timing/timing-codes'
import { CTimingTree } from '../../../slide/model/timing/timing-tree'
import { createPresetTexts, dumpPresetTable, findPresetText, readPresetText } from './preset-texts'
import { storedTiming } from './timing-records'

function bytesOf(tree: CTimingTree): Uint8Array {
  const stream = new MemoryStream()
  storedTiming.write(stream, tree)
  return stream.getData().slice()
}

const read = (bytes: Uint8Array): CTimingTree => storedTiming.read(new BinaryStreamReader(bytes))!

const treeOf = (...nodes: readonly TimeNode[]): CTimingTree => new CTimingTree({ tnLst: nodes })
/**
 * Wraps the values in a parallel node, since node properties are stored only as part of a node.
 */
const inProps = (values: ConstructorParameters<typeof props.CTimeNodeProps>[0]): CTimingTree =>
  treeOf(new containers.CParallelNode({ cTn: new props.CTimeNodeProps(values) }))
/**
 * A shape target is reached through a target element, for which a video node is the carrier here.
 */
const inTarget = (spTgt: props.CShapeTarget): CTimingTree =>
  treeOf(new containers.CVideoNode({ tgtEl: new props.CTargetElement({ spTgt }) }))

const red = rgbColor(255, 0, 0)

/** Functions that return a tree with the given record at its usual place, by the type of the record. */
const treeBuilders = new Map<new () => FieldRecord, (record: never) => CTimingTree>([
  ...[containers.CParallelNode, containers.CSequenceNode, containers.CExclusiveNode, containers.CAudioNode].map(
    type => [type, treeOf] as const,
  ),
  ...[containers.CVideoNode, behaviours.CPropertyAnimation, behaviours.CColorAnimation].map(
    type => [type, treeOf] as const,
  ),
  ...[behaviours.CEffectAnimation, behaviours.CMotionAnimation, behaviours.CRotationAnimation].map(
    type => [type, treeOf] as const,
  ),
  ...[behaviours.CScaleAnimation, behaviours.CCommandNode, behaviours.CSetAnimation].map(
    type => [type, treeOf] as const,
  ),
  [props.CTimeNodeProps, (cTn: props.CTimeNodeProps) => treeOf(new containers.CParallelNode({ cTn }))],
  [props.CTimeCondition, (condition: props.CTimeCondition) => inProps({ stCondLst: [condition], endSync: condition })],
  [props.CIterate, (iterate: props.CIterate) => inProps({ iterate })],
  [props.CShapeTarget, inTarget],
  [props.CTextTarget, (txEl: props.CTextTarget) => inTarget(new props.CShapeTarget({ txEl }))],
  [props.CChartTarget, (oleChartEl: props.CChartTarget) => inTarget(new props.CShapeTarget({ oleChartEl }))],
  [
    behaviours.CCommonBehavior,
    (cBhvr: behaviours.CCommonBehavior) => treeOf(new behaviours.CRotationAnimation({ cBhvr })),
  ],
  [behaviours.CAnimVariant, (to: behaviours.CAnimVariant) => treeOf(new behaviours.CSetAnimation({ to }))],
  [
    behaviours.CTimeAnimateValue,
    (value: behaviours.CTimeAnimateValue) => treeOf(new behaviours.CPropertyAnimation({ tavLst: [value] })),
  ],
  ...[builds.CParagraphBuild, builds.CDiagramBuild, builds.CChartBuild, builds.CDrawingBuild].map(
    type => [type, (build: builds.Build) => new CTimingTree({ bldLst: [build] })] as const,
  ),
] as [new () => FieldRecord, (record: never) => CTimingTree][])

describe('every field is written and read', () => {
  test.each([...treeBuilders].map(([type, buildTree]) => [type.name, type, buildTree] as const))(
    '%s',
    (_name, type, buildTree) => {
      // The list of fields is a static member of the record class, which the constructor type in
      // the map doesn't show, hence the cast.
      const { fields } = type as unknown as { fields: Parameters<typeof recordWith>[1][] }
      // One tree per field, so a swapped or missing number shows up under the name of the field
      // that is passed to `expect`.
      for (const field of fields) {
        // Colour fields get a fixed red instead of a value chosen by `recordWith`.
        const isColor = field.kind === drawingColor
        const tree = buildTree(recordWith(type, field, new Map(isColor ? [[field.name, red]] : [])) as never)
        expect(read(bytesOf(tree)).toObject(), field.name).toEqual(tree.toObject())
      }
    },
  )
})

/**
 * Builds a node whose fields come from reading random bytes, which gives unusual but readable
 * values. The properties are made first, then the node that may carry them.
 */
function randomNode(random: Random, depth = 0): TimeNode {
  const cTn = new props.CTimeNodeProps().read(new BinaryStreamReader(randomBytes(random)))
  // Replaces the children down to depth 4, so generated nodes reach depth 5 at most. A node at
  // depth 5 keeps whatever its random bytes produced.
  if (depth < 5) cTn.childTnLst = Array.from({ length: random.below(4) }, () => randomNode(random, depth + 1))
  // Kinds are numbered from 1, and there are 13 of them, so the range has to grow with a new kind.
  const node = timeNode.create(1 + random.below(13))!.read(new BinaryStreamReader(randomBytes(random)))
  // Behaviours keep their properties inside `cBhvr`, so for a node without `cTn` the generated
  // subtree is dropped.
  if ('cTn' in node) node.cTn = cTn
  return node
}

test('random animation trees have the same bytes when they are saved again, and damaged ones can be read without errors', () => {
  // The fixed seed makes a failure repeatable.
  const random = new Random(3)
  let size = 0
  for (let round = 0; round < 400; round++) {
    const tree = treeOf(randomNode(random))
    const first = bytesOf(tree)
    const again = bytesOf(read(first))
    // Stability is required from the second save on; the first bytes may differ from the later
    // ones.
    expect(bytesOf(read(again))).toEqual(again)
    size += again.length
    const damaged = first.slice()
    // Overwrites up to five bytes and then cuts the data at a random length, from nothing to all
    // of it. There is no expected result: reading and writing again just must not throw.
    for (let i = 0; i < 5; i++) damaged[random.below(damaged.length)] = random.below(256)
    bytesOf(read(damaged.slice(0, random.below(damaged.length + 1))))
  }
  // Guards against a generator that yields almost empty trees, which would pass without testing
  // much. Over 400 rounds this is an average of more than 250 bytes.
  expect(size).toBeGreaterThan(100_000)
})

test('animation trees are cut off below 50 levels', () => {
  let node: TimeNode = new behaviours.CSetAnimation()
  // Wraps the innermost node 200 times. Writing has no depth limit, so all 201 levels are in the
  // bytes and the cut happens in reading.
  for (let i = 0; i < 200; i++) {
    node = new containers.CParallelNode({ cTn: new props.CTimeNodeProps({ childTnLst: [node] }) })
  }
  let depth = 0
  // Follows the first child at each level and counts the nodes until there is no further one.
  for (let next = read(bytesOf(treeOf(node))).tnLst?.[0]; next; next = next.cTn?.childTnLst?.[0]) depth++
  expect(depth).toBe(50)
})

test('attributes of an animation node are written with the same numbers as in preset animations', () => {
  const cTn = new props.CTimeNodeProps({ fill: 1, nodeType: 2, presetClass: 1, grpId: 0, id: 5, presetID: 25 })
  const bytes = [...bytesOf(treeOf(new containers.CParallelNode({ cTn })))]
  // Pairs of number and value in ascending order: 3, 5 and 6 have one-byte values, while 14, 15
  // and 16 have four bytes each. The group 0 is written too, so zero doesn't count as missing,
  // whereas the unset build level leaves no trace.
  const attributes = [0xfa, 3, 1, 5, 2, 6, 1, 14, 0, 0, 0, 0, 15, 5, 0, 0, 0, 16, 25, 0, 0, 0, 0xfb]
  expect(bytes.join()).toContain(attributes.join())
  expect(timeNode.create(1)).toBeInstanceOf(containers.CParallelNode)
})

test('a preset text is read as its animation effect, and the table of presets is printed as a script', () => {
  const text = findPresetText(PresetClass.entr, 22, 8)!
  expect(text).toMatch(/^PPTY;v10;\d+;/)
  // Hides the module's `read` within this test.
  const read = readPresetText(text)
  expect(read?.cTn?.toObject()).toMatchObject({ presetClass: 'entr', presetID: 22, presetSubtype: 8 })
  expect(read?.cTn?.childTnLst?.length).toBe(2)
  // An unknown preset and an unknown class both give undefined rather than an error.
  expect([findPresetText(PresetClass.entr, 7777, 0), findPresetText(9, 1, 0)]).toEqual([undefined, undefined])
  const log = vi.spyOn(console, 'log').mockReturnValue()
  dumpPresetTable([])
  // Gaps in the table print nothing, and the remaining entries keep their indexes, so "b" stays at
  // 2.
  dumpPresetTable([undefined, [undefined, ['a', undefined, 'b']]])
  const start = 'var ANIMATION_PRESET_CLASSES = [];\nvar PRESET_TYPES;\nvar PRESET_SUBTYPES;\n'
  expect(log.mock.calls).toEqual([
    [start],
    [
      `${start}ANIMATION_PRESET_CLASSES[1] = [];\nPRESET_TYPES = ANIMATION_PRESET_CLASSES[1] = [];\n` +
        'PRESET_TYPES[1] = [];\nPRESET_SUBTYPES = PRESET_TYPES[1] = [];\n' +
        'PRESET_SUBTYPES[0] = "a";\nPRESET_SUBTYPES[2] = "b";\n',
    ],
  ])
  // Collects the indexes that have a text, which are the subtypes available for this preset.
  const subtypes = createPresetTexts()[PresetClass.entr]?.[22]?.flatMap((text, subtype) => (text ? [subtype] : []))
  expect(subtypes).toEqual([0, 1, 2, 8])
  log.mockRestore()
})
