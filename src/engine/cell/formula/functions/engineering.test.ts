/*
 * Checks the engineering worksheet functions by calculating formulas, and checks the unit
 * conversions behind CONVERT directly. The tables of formulas go through `testFunctions`, which
 * rounds a numeric result to as many significant digits as the expected number is written with, so
 * a longer number makes a stricter case. Expected texts contain the quotation marks of a text in a
 * formula. The last test uses no formulas: it takes its pairs of units from `UnitTable` and
 * applies the conversions itself.
 */
import { describe, expect, test } from 'vitest'
import { sheetOf } from '../formula.test-model'
import { testFunctions } from './functions.test-model'
import { UnitTable, unitConversion } from './unit-conversion'

// Negative numbers are written in ten digits as a two's complement. "FFFFFFFF5B" is 165 less than
// 16^10 and therefore means -165. Binary results reach from -512 to 511, so 512 and "FFFFFFFDFF",
// which is -513, give #NUM!. For negative numbers, the wanted number of digits is ignored, as in
// BIN2OCT with 1.
describe('bases and bits', () =>
  testFunctions([
    ['BIN2DEC("1111111111")', -1],
    ['BIN2DEC("")', 0],
    ['BIN2DEC("102")', '#NUM!'],
    ['BIN2HEX(1111111111)', '"FFFFFFFFFF"'],
    ['BIN2HEX(11111011,4)', '"00FB"'],
    ['BIN2HEX(1/0)&""', '#NUM!'],
    ['HEX2DEC(1/0)', '#VALUE!'],
    ['BIN2OCT("1000000000",1)', '"7777777000"'],
    ['DEC2BIN(-1)', '"1111111111"'],
    ['DEC2BIN(512)', '#NUM!'],
    ['DEC2BIN(5,0)', '#NUM!'],
    ['DEC2HEX(-54)', '"FFFFFFFFCA"'],
    ['DEC2OCT(58,3)', '"072"'],
    ['HEX2BIN("FFFFFFFE00")', '"1000000000"'],
    ['HEX2BIN("FFFFFFFDFF")', '#NUM!'],
    ['HEX2OCT("ffe0000000")', '"4000000000"'],
    ['HEX2DEC("FFFFFFFF5B")', -165],
    ['OCT2BIN("7777777000")', '"1000000000"'],
    ['OCT2HEX("4000000000")', '"FFE0000000"'],
    ['OCT2HEX("19")', '#NUM!'],
    ['OCT2DEC("7777777533")', -165],
    ['BITLSHIFT(1,3)', 8],
    ['BITLSHIFT(8,-2)', 2],
    ['BITRSHIFT(13,2)', 3],
    ['BITRSHIFT(-1,1)', '#NUM!'],
    ['BITAND(13,25)&BITOR(23,10)&BITXOR(5,3)', '"9316"'],
    ['BITAND(2^48,1)', '#NUM!'],
    ['DELTA(5,4)+GESTEP(5,4)', 1],
    ['ERF(0.745)', 0.70792892],
    ['ERF(1,2)', 0.152621472],
    ['ERFC(1)', 0.15729921],
    ['BESSELI(1.5,1)', 0.981666429],
    ['BESSELJ(1.9,2)', 0.329925728],
    ['BESSELJ(-2,1)=-BESSELJ(2,1)', true],
    ['BESSELJ(10,0)', -0.245935764],
    ['BESSELK(1.5,1)', 0.2773878],
    ['BESSELK(3,2)', 0.0615105],
    ['BESSELY(2.5,1)', 0.1459181],
    ['BESSELY(9,3)', -0.2051],
    ['BESSELY(1E+15,1E+15)', '#NUM!'],
  ]))

/**
 * B1 is not a complex number and makes the sum over A1:B1 fail. B2 is missing, which tests an
 * empty cell as the suffix of COMPLEX.
 */
const sheet = sheetOf([['1+i', 'x'], ['2-3i']])
// The sum with A1:A2 mixes a text, an area and an array: the real parts 1+1+2+1 give 5, and the
// imaginary parts 1+1-3+1 cancel out, so no "i" remains. Both suffixes are accepted, but not
// together in one sum.
describe('complex numbers', () =>
  testFunctions(
    [
      ['COMPLEX(3,4)', '"3+4i"'],
      ['COMPLEX(0,1,"j")&COMPLEX(0,-2)&COMPLEX(3,-1)&COMPLEX(0,0)', '"j-2i3-i0"'],
      ['COMPLEX(1,1,"k")', '#VALUE!'],
      ['COMPLEX(1,1,"")&COMPLEX(1,1,B2)', '"1+i1+i"'],
      ['IMAGINARY("-i")&IMAGINARY("3-j")&IMREAL("2e3+i")', '"-1-12000"'],
      ['IMABS("5+12i")', 13],
      ['IMABS("3+4ix")', '#NUM!'],
      ['IMARGUMENT("3+4i")', 0.92729522],
      ['IMCONJUGATE("3+4j")', '"3-4j"'],
      ['IMSUM("1+i",A1:A2,{"i","1"})', '"5"'],
      ['IMSUM("1+i",A1:B1)', '#NUM!'],
      ['IMSUM("i","j")', '#VALUE!'],
      ['IMPRODUCT("3+4i","5-3i")', '"27+11i"'],
      ['IMDIV("-238+240i","10+24i")', '"5+12i"'],
      ['IMDIV("1","0")', '#NUM!'],
      ['IMSUB("13+4i","5+3i")', '"8+i"'],
      ['IMPOWER("2+3i",3)', '"-46+9i"'],
      ['IMPOWER("0",0)', '#NUM!'],
      ['IMSQRT("-4")', '"2i"'],
      ['IMREAL(IMSQRT("1+i"))', 1.0986841135],
      ['IMREAL(IMEXP("1+i"))', 1.46869393992],
      ['IMREAL(IMLN("3+4i"))', 1.60943791243],
      ['IMREAL(IMLOG10("3+4i"))&""&LEFT(IMAGINARY(IMLOG2("3+4i")),8)', '"0.6989700043360191.337804"'],
      ['IMREAL(IMSIN("4+3i"))', -7.61923172032],
      ['IMREAL(IMTAN("4+3i"))', 0.00490825807],
      ['IMAGINARY(IMCOT("4+3i"))', -0.999266928],
      ['IMCOT("0")', '#NUM!'],
      ['IMCSC("")', '#NUM!'],
      ['IMCOT(TRUE)', '#VALUE!'],
    ],
    sheet,
  ))

// Converting feet into metres twice multiplies by 0.3048 squared, so 100 becomes 9.290304. Names
// of units are case-sensitive, and the prefix of a squared unit is squared too: 1 km2 is 1000 *
// 1000 m^2.
describe('units', () =>
  testFunctions([
    ['CONVERT(1,"lbm","kg")', 0.45359237],
    ['CONVERT(68,"F","C")', 20],
    ['CONVERT(2.5,"ft","sec")', '#N/A'],
    ['CONVERT(1,"KG","g")', '#N/A'],
    ['CONVERT(CONVERT(100,"ft","m"),"ft","m")', 9.290304],
    ['CONVERT(1,"kibyte","bit")', 8192],
    ['CONVERT(1,"km2","m^2")', 1_000_000],
    ['CONVERT(3,"min","s")', 180],
  ]))

test('Each unit can be converted into every other unit of its quantity and back', () => {
  const units = [...UnitTable.units]
  // Names that share one unit object are reduced to the first of them. Only the targets are
  // reduced, so each name is still tested as a source.
  const basic = units.filter(([, unit], i) => i === units.findIndex(([, other]) => other === unit))
  for (const [from, unit] of units) {
    for (const [to, other] of basic) {
      if (unit.quantity !== other.quantity) continue
      const there = unitConversion(from, to)!
      const back = unitConversion(to, from)!
      // The offsets shift the zero point before and after scaling, as temperatures need. The way
      // back must apply its own offsets in the same order.
      const reached = (12.5 + there.before) * there.factor - there.after
      const returned = (reached + back.before) * back.factor - back.after
      // Adding 273 degrees rounds off the last digits, which count more in smaller units.
      const lost = unit.quantity === 'temperature' ? 273 / Math.min(1, unit.factor) : 0
      // The tolerance is 1e-9 for most quantities. For a temperature unit with the factor 1e-6,
      // `lost` is 2.73e8, which adds 2.73e-6. A failing pair is reported with both names and the
      // returned value.
      if (Math.abs(returned - 12.5) > 1e-9 + 1e-14 * lost) expect([from, to, returned]).toEqual([from, to, 12.5])
    }
  }
})
