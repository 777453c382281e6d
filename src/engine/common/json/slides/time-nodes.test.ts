/*
 * Checks that animation trees and build lists come out of a read and a write as they went in. The
 * readers have no presentation, so drawing ids such as 'a' are plain text here and must stay
 * unchanged.
 */
import { expect, test } from 'vitest'
import { CJsonReader } from '../json-reader'
import { CJsonWriter } from '../json-writer'
import { readBuildList, readTimeNodeList, writeBuildList, writeTimeNodeList } from './time-nodes'

/**
 * The empty object matters: its presence alone says that the target is the slide.
 */
const target = { sldTgt: {} }
const behaviour = (name: string) => ({ cTn: { id: 7, dur: '500' }, tgtEl: target, attrNameLst: [name] })

/**
 * The nodes are nested in a root, so the test also covers the recursion through `childTnLst`. The
 * hue of 0 in `animClr` checks that zero is kept as a value.
 */
const tree = [
  {
    objType: 'par',
    cTn: {
      id: 1,
      nodeType: 'tmRoot',
      childTnLst: [
        {
          objType: 'seq',
          concurrent: true,
          nextAc: 'seek',
          nextCondLst: [
            { evt: 'onNext', delay: '0', tgtEl: { spTgt: { spid: 'a', txEl: { pRg: { st: 0, end: 2 } } } } },
          ],
        },
        { objType: 'anim', calcmode: 'lin', cBhvr: behaviour('x'), tavLst: [{ tm: '0', val: { fltVal: 0.5 } }] },
        { objType: 'animClr', clrSpc: 'hsl', dir: 'ccw', by: { hsl: { h: 0, s: 1, l: -2 } }, cBhvr: behaviour('fill') },
        { objType: 'animEffect', transition: 'in', filter: 'wipe(up)', cBhvr: behaviour('style') },
        { objType: 'animMotion', path: 'M 0 0 L 1 1', rCtr: { x: 1, y: 2 }, origin: 'layout', cBhvr: behaviour('p') },
        { objType: 'cmd', type: 'call', cmd: 'playFrom(0)', cBhvr: behaviour('c') },
        { objType: 'set', to: { strVal: 'visible' }, cBhvr: behaviour('v') },
      ],
    },
  },
]

test('animations are unchanged after reading and writing, but unknown nodes are left out', () => {
  // The unknown node and the null are dropped without leaving gaps, since the result must equal
  // `tree` alone.
  const read = readTimeNodeList(new CJsonReader(), [...tree, { objType: 'dance' }, null])
  expect(JSON.parse(JSON.stringify(writeTimeNodeList(new CJsonWriter(), read)))).toEqual(tree)
})

test('an empty colour offset is the same as none', () => {
  const [node] = readTimeNodeList(new CJsonReader(), [{ objType: 'animClr', dir: 'cw' }]) ?? []
  // `by: {}` has neither `rgb` nor `hsl`, so no component is set and both nodes are equal.
  expect(node?.isEqual(readTimeNodeList(new CJsonReader(), [{ objType: 'animClr', dir: 'cw', by: {} }])![0]!)).toBe(
    true,
  )
})

test('keeps how the parts of a drawing appear one after the other', () => {
  // The two types name their way of building differently: `build` for paragraphs, `bld` for
  // graphics.
  const builds = [
    { build: 'p', spid: 'a', grpId: 0, type: 'bldP' },
    { bld: 'bldAsOne', spid: 'b', type: 'bldGraphic' },
  ]
  expect(writeBuildList(new CJsonWriter(), readBuildList(new CJsonReader(), builds))).toEqual(builds)
})
