/*
 * Turns the text of layout parameters into values for algorithms. The word tables are indexed once
 * by parameter id when the module loads, and `getTypedValue` then picks a conversion by the
 * parameter's type: a special case, a plain number or a word lookup.
 */
import { codeOfName } from '../../base/constants/drawing-codes'
import { millimetresPerPoint } from '../../base/constants/units'
import { ParameterId } from './codes'
import type { CSmartArtParam } from './layout-definition'

/** Value of a parameter as algorithms use it. Words from `parameterWords` become numbers, unknown words stay text. */
export type ParameterValue = string | number | boolean | readonly number[]

const side4 = { b: 0, l: 1, r: 2, t: 3 } as const
const from = { fromB: 0, fromL: 1, fromR: 2, fromT: 3 } as const
const middle = { b: 0, mid: 1, t: 2 } as const
/**
 * `r` is 3 as in `horzAlign`, but 2 in `nodeHorzAlign`, so numbers from different tables can't be
 * compared.
 */
const textSide = { ctr: 0, l: 1, r: 3 } as const
const arrows = { arr: 0, auto: 1, noArr: 2 } as const

/** Words that each parameter accepts, with the numbers that represent them. */
export const parameterWords = {
  horzAlign: { ctr: 0, l: 1, none: 2, r: 3 },
  vertAlign: { b: 0, mid: 1, none: 2, t: 3 },
  chAlign: side4,
  secChAlign: side4,
  linDir: from,
  secLinDir: from,
  bendPt: { beg: 0, def: 1, end: 2 },
  connRout: { bend: 0, curve: 1, longCurve: 2, stra: 3 },
  begSty: arrows,
  endSty: arrows,
  dim: { '1D': 0, '2D': 1, cust: 2 },
  rotPath: { alongPath: 0, none: 1 },
  ctrShpMap: { fNode: 0, none: 1 },
  nodeHorzAlign: { ctr: 0, l: 1, r: 2 },
  nodeVertAlign: middle,
  fallback: { '1D': 0, '2D': 1 },
  pyraAcctPos: { aft: 0, bef: 1 },
  txAnchorVert: middle,
  txAnchorVertCh: middle,
  parTxLTRAlign: textSide,
  parTxRTLAlign: textSide,
  shpTxLTRAlignCh: textSide,
  shpTxRTLAlignCh: textSide,
  autoTxRot: { grav: 0, none: 1, upr: 2 },
  grDir: { bL: 0, bR: 1, tL: 2, tR: 3 },
  flowDir: { col: 0, row: 1 },
  contDir: { revDir: 0, sameDir: 1 },
  bkpt: { bal: 0, endCnv: 1, fixed: 2 },
  off: { ctr: 0, off: 1 },
  hierAlign: {
    bCtrCh: 0,
    bCtrDes: 1,
    bL: 2,
    bR: 3,
    lB: 4,
    lCtrCh: 5,
    lCtrDes: 6,
    lT: 7,
    rB: 8,
    rCtrCh: 9,
    rCtrDes: 10,
    rT: 11,
    tCtrCh: 12,
    tCtrDes: 13,
    tL: 14,
    tR: 15,
  },
} as const

/** Points of a shape at which a connector can begin or end. */
export const ConnectionSite = {
  auto: 0,
  bCtr: 1,
  bL: 2,
  bR: 3,
  ctr: 4,
  midL: 5,
  midR: 6,
  radial: 7,
  tCtr: 8,
  tL: 9,
  tR: 10,
} as const

/**
 * Each key of `parameterWords` must also be a name in `ParameterId`: `linDir` is stored under 5,
 * but a key without an id could never be found.
 */
const wordsById: ReadonlyMap<number, Readonly<Record<string, number>>> = new Map(
  Object.entries(parameterWords).map(([name, words]) => [ParameterId[name as keyof typeof ParameterId], words]),
)
/**
 * Parameters whose text is parsed as a number. Those in neither this set nor `parameterWords`,
 * such as `srcNode`, keep their text.
 */
const numbers: ReadonlySet<number> = new Set([
  ParameterId.bkPtFixedVal,
  ParameterId.stBulletLvl,
  ParameterId.stAng,
  ParameterId.spanAng,
  ParameterId.ar,
])

/** Returns the value of a parameter as algorithms use it. An unknown word is returned unchanged. */
export function getTypedValue({ type, val = '' }: Readonly<CSmartArtParam>): ParameterValue {
  switch (type) {
    case undefined:
      return val
    case ParameterId.txAnchorHorz:
    case ParameterId.txAnchorHorzCh:
      return val === 'ctr'
    case ParameterId.lnSpAfParP:
    case ParameterId.lnSpAfChP:
      // The text is a percentage: "90" gives 0.9 * 1.2 = 1.08 points, converted to mm. `lnSpPar`
      // and `lnSpCh` have no case here and stay text.
      return (Number.parseFloat(val) / 100) * 1.2 * millimetresPerPoint
    case ParameterId.begPts:
    case ParameterId.endPts:
      // Unknown words are dropped, so "bCtr x tCtr" gives [1, 8]. `auto` has code 0 and is kept,
      // because `??` replaces only missing values.
      return val.split(' ').flatMap(word => codeOfName(ConnectionSite, word) ?? [])
    default: {
      const number = numbers.has(type) ? Number.parseFloat(val) : codeOfName(wordsById.get(type) ?? {}, val)
      // Compares with undefined because 0 is a valid code, such as `ctr` of `horzAlign`. Text that
      // isn't a number is returned unchanged.
      return number === undefined || Number.isNaN(number) ? val : number
    }
  }
}
