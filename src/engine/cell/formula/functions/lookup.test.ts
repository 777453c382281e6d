/*
 * Evaluates formulas with lookup, reference, array, information and logical functions and compares
 * each result with an expected one. Most groups pass pairs of formula and result to
 * `testFunctions`, together with the sheet that the formulas refer to. Four groups share `sheet`,
 * so a changed cell there can alter results in all of them, while `year` serves formulas that
 * reach several sheets. Expected numbers and booleans are plain values. Texts keep their quotes,
 * errors have none, and arrays use commas between columns and semicolons between rows.
 */
import { describe, expect, test } from 'vitest'
import { Workbook } from '../../model/workbook'
import { testWorkbook } from '../../model/workbook.test-model'
import { sheetOf } from '../formula.test-model'
import { testFunctions, valueText } from './functions.test-model'

/**
 * The values are chosen to collide. Column A has 2 twice, which tells a search from the first
 * position from one from the last, and it has the text "5" above the number 5, so a lookup must
 * respect the type: `MATCH(5,A1:A6,0)` gives 6 but `MATCH("5",A1:A6,0)` gives 5. "b?" contains a
 * wildcard character itself, D2 is empty and D4 is an error.
 */
const sheet = sheetOf([
  [1, 'apple', 10, 'x'],
  [2, 'Banana', 20, undefined],
  [2, 'b?', 30, 'z'],
  [3, 5, 40, '#N/A'],
  ['5', true, 50, 'y'],
  [5, 'berry', 60, 'x'],
])
// Binary search picks a different duplicate for each direction. In {1,2,2,3} the first middle
// element, at index 1, equals 2 and the search goes on to the left, so the result is position 2.
// In {3,2,2,1} it goes on to the right and ends at position 3. `XMATCH(4,A1:A6,1)` gives 6 and not
// 5, because the text "5" is never the next greater number. The SUM over two XLOOKUP calls joined
// by a colon works only if XLOOKUP returns references: C1:C4 adds up to 100.
describe('lookups', () =>
  testFunctions(
    [
      ['VLOOKUP(2,A1:C4,3)', 30],
      ['VLOOKUP(2.5,A1:C4,3)', 30],
      ['VLOOKUP(0,A1:C4,3)', '#N/A'],
      ['VLOOKUP(2,A1:C4,3,FALSE)', 20],
      ['VLOOKUP(5,A1:C6,3,FALSE)', 60],
      ['VLOOKUP("5",A1:C6,3,)', 50],
      ['VLOOKUP("B*",B1:C6,2,FALSE)', 20],
      ['VLOOKUP("b~?",B1:C6,2,FALSE)', 30],
      ['VLOOKUP({1,3},A1:C4,3)', '{10,40}'],
      ['VLOOKUP(1,A1:C4,{2,3})', '{"apple",10}'],
      ['VLOOKUP(1,A1:C4,{2,4})', '#REF!'],
      ['VLOOKUP(1,A1:C4,0)', '#VALUE!'],
      ['VLOOKUP(2,A1:D4,4,FALSE)+1', 1],
      ['HLOOKUP("b",{"a","B";1,2},2,FALSE)', 2],
      // Texts are ignored when a number is looked up.
      ['VLOOKUP(5,{1,1;"a",2;"b",3;9,4},2)', 1],
      ['MATCH("b*",B1:B6,0)', 2],
      ['MATCH(4,{1,3,5},1)', 2],
      ['MATCH(4,{1,5,3})', 1],
      ['MATCH(4,{5,4,3},-1)', 2],
      ['MATCH(5,A1:A6,0)', 6],
      ['MATCH("5",A1:A6,0)', 5],
      ['MATCH(5,A:A,0)', 6],
      ['MATCH(1,(A1:A6=2)*(C1:C6=30),0)', 3],
      ['XMATCH(2,A1:A6,0,-1)', 3],
      ['XMATCH(4,A1:A6,1)', 6],
      ['XMATCH(4,A1:A6,-1)', 4],
      ['XMATCH(2,{1,2,2,3},0,2)', 2],
      ['XMATCH(2,{3,2,2,1},0,-2)', 3],
      ['XMATCH(2.5,{1,2,2,3},-1,2)', 3],
      ['XMATCH(2.5,{1,2,2,3},1,2)', 4],
      ['XMATCH(9,A:A,1,2)', '#N/A'],
      ['XLOOKUP("banana",B1:B6,C1:C6)', 20],
      ['XLOOKUP("pear",B1:B6,C1:C6,"none")', '"none"'],
      ['XLOOKUP(2,{1,2,3},{4,5,6},,12)', '#VALUE!'],
      ['XMATCH(2,{1,2,3},0,3)', '#VALUE!'],
      ['INDIRECT("hola")', '#REF!'],
      ['SEQUENCE(,3)', '{1,2,3}'],
      ['XLOOKUP("be*",B1:B6,C1:C6,,2)', 60],
      ['XLOOKUP(3,A1:A4,A1:C4)', '{3,5,40}'],
      ['SUM(XLOOKUP(1,A1:A6,C1:C6):XLOOKUP(3,A1:A6,C1:C6))', 100],
      ['XLOOKUP({1,3},A1:A6,C1:C6)', '{10,40}'],
      ['XLOOKUP(1,A1:A6,C1:C5)', '#VALUE!'],
      ['LOOKUP(2.5,A1:A4,C1:C4)', 30],
      ['LOOKUP("C",{"a","b","c","d";1,2,3,4})', 3],
      ['LOOKUP(2,1/(D1:D3<>""),C1:C3)', 30],
    ],
    sheet,
  ))

// Formulas are evaluated as if they stood in F9: `ROW()&COLUMN()` gives "96", and R[-7]C[-3]
// therefore leads to C2, which is 20. A negative height in OFFSET extends upwards, so C4 with -2
// covers C3:C4, or 70. The 1/0 in CHOOSE must not spoil the result, as it is not the chosen
// argument.
describe('references', () =>
  testFunctions(
    [
      ['COLUMN(B1:D1)', '{2,3,4}'],
      ['ROW(A2:A4)', '{2;3;4}'],
      ['ROW()&COLUMN()', '"96"'],
      ['ROW(5)', '#REF!'],
      ['ROWS(A1:C4)*COLUMNS({1,2;3,4})', 8],
      ['ADDRESS(2,3)&ADDRESS(2,3,2)&ADDRESS(2,28,3)&ADDRESS(2,3,4)', '"$C$2C$2$AB2C2"'],
      ['ADDRESS(2,3,2,FALSE)', '"R2C[3]"'],
      ['ADDRESS(2,3,1,FALSE,"[Book1]Sheet1")', '"[Book1]Sheet1!R2C3"'],
      ['ADDRESS(2,3,1,TRUE,"My sheet")', '"\'My sheet\'!$C$2"'],
      ['ADDRESS(0,1)', '#VALUE!'],
      ['SUM(OFFSET(A1,0,0,3,1))', 5],
      ['SUM(OFFSET(C4,0,0,-2))', 70],
      ['OFFSET(A1,-1,0)', '#REF!'],
      ['SUM(INDEX(A:A,2):A4)', 7],
      ['INDEX(A1:C4,2,3)', 20],
      ['SUM(INDEX(A1:C4,0,3))', 100],
      ['INDEX({1,2;3,4},2,0)', '{3,4}'],
      ['INDEX({1,2,3},2)', 2],
      ['INDEX(A1:C4,5,1)', '#REF!'],
      ['INDEX(A1:C4,-1,1)', '#VALUE!'],
      ['SUM(INDIRECT("A1:A"&3))', 5],
      ['INDIRECT("R2C3",FALSE)', 20],
      ['INDIRECT("R[-7]C[-3]",FALSE)', 20],
      ['INDIRECT("1+1")', '#REF!'],
      ['CHOOSE(2,A1,C2,1/0)', 20],
      ['SUM(CHOOSE(1,A1:A3,5))', 5],
      ['CHOOSE({2,1},"a","b")', '{"b","a"}'],
      ['CHOOSE(3,1,2)', '#VALUE!'],
      ['AREAS(A1:B2)', 1],
      ['FORMULATEXT(A1)', '#N/A'],
      ['GETPIVOTDATA("Sum",A1)', '#REF!'],
      ['IMPORTRANGE("http://a.b/c","Sheet1!A1")', '#REF!'],
      ['CUBEVALUE("a","b")', '#UNSUPPORTED!'],
      ['HYPERLINK("http://a.b",D2)', 0],
      ['HYPERLINK("http://a.b")', '"http://a.b"'],
    ],
    sheet,
  ))

/**
 * The bars separate cells, so column A of Jan and Feb is empty. Total must stay the first sheet,
 * because the formulas below are evaluated there and read the sheet names from A1:A2.
 */
const year = testWorkbook({
  Total: ['Jan|North|3', 'Feb|South|', '|North|5'],
  Jan: ['|x|1', '|y|2', '|x|4'],
  Feb: ['|x|10', '|y|'],
  '1月': ['8|9'],
  '1.5': ['7'],
})
// INDIRECT and OFFSET give one reference for each element here, and the outer function must handle
// each separately: SUMIF finds 1+4 in Jan and 10 in Feb, together 15. A3 is empty, so its
// reference has no sheet name and gives #REF!, which IFERROR can replace for that element alone:
// 2+1+0 is 3.
describe('references that are created for each element of an array', () =>
  testFunctions(
    [
      ['SUMPRODUCT(SUMIF(INDIRECT("\'"&A1:A2&"\'!B:B"),"x",INDIRECT("\'"&A1:A2&"\'!C:C")))', 15],
      ['SUMPRODUCT(SUMIFS(INDIRECT(A1:A2&"!C:C"),INDIRECT(A1:A2&"!B:B"),"x"))', 15],
      ['SUMPRODUCT(COUNTIF(INDIRECT(A1:A2&"!B:B"),{"x","y"}))', 5],
      ['SUMPRODUCT(COUNTBLANK(INDIRECT(A1:A2&"!C1:C3")))', 2],
      ['SUMPRODUCT(SUBTOTAL(9,INDIRECT(A1:A2&"!C:C")))', 17],
      ['SUMPRODUCT(SUBTOTAL(103,OFFSET(C1,ROW(C1:C3)-1,0)),--(B1:B3="North"))', 2],
      ['SUMPRODUCT(SUMIF(INDIRECT(A1:A3&"!B:B"),"x"))', '#REF!'],
      ['SUMPRODUCT(IFERROR(COUNTIF(INDIRECT(A1:A3&"!B:B"),"x"),0))', 3],
      ['SUM(INDIRECT(A1:A2&"!C1"))', 11],
      ['ROW(INDIRECT({"Jan","Feb"}&"!C3"))', '{3,3}'],
      ['INDIRECT("1月!A1")+INDIRECT("1.5!A1")+SUM(INDIRECT("1月!R1",FALSE))', 32],
    ],
    year.sheets[0],
  ))

// Sorting puts numbers before texts before booleans, and empty cells last in both directions. The
// whole-column cases check the row count beyond the six filled cells: the joined text consists of
// 1048567, 6 and 1048570. UNIQUE with TRUE as its third argument keeps only values that occur
// once, in column A 1, 3, "5" and 5, hence 4.
describe('arrays', () =>
  testFunctions(
    [
      ['TRANSPOSE({1,2;3,4})', '{1,3;2,4}'],
      ['SUM(TRANSPOSE(A1:B1))', 1],
      ['VSTACK({1,2},{3,4,5})', '{1,2,#N/A;3,4,5}'],
      ['HSTACK({1;2},3)', '{1,3;2,#N/A}'],
      ['TOCOL({1,2;3,4},0,TRUE)', '{1;3;2;4}'],
      ['TOROW(D1:D4,3)', '{"x","z"}'],
      ['TOCOL(A:B)', '#N/A'],
      ['SORT({2;"a";TRUE;1;FALSE})', '{1;2;"a";FALSE;TRUE}'],
      ['SORT({3,"a";1,"b";3,"c"},{1,2},{-1,-1})', '{3,"c";3,"a";1,"b"}'],
      ['SORT({3,1,2},1,-1,TRUE)', '{3,2,1}'],
      ['SORT(D1:D3)', '{"x";"z";}'],
      ['SORT(D1:D3,1,-1)', '{"z";"x";}'],
      ['SORTBY(A1:A3,C1:C3,-1)', '{2;2;1}'],
      ['FILTER(B1:C3,A1:A3=2)', '{"Banana",20;"b?",30}'],
      ['FILTER(A1:A3,A1:A3>9)', '#CALC!'],
      ['FILTER(A1:A3,A1:A3>9,"none")', '"none"'],
      ['UNIQUE(D1:D6)', '{"x";;"z";#N/A;"y"}'],
      ['UNIQUE({1;2;1;3},,TRUE)', '{2;3}'],
      ['TAKE({1,2;3,4;5,6},-2,1)', '{3;5}'],
      ['DROP({1,2;3,4;5,6},1,-1)', '{3;5}'],
      ['DROP({1,2},1)', '#CALC!'],
      ['CHOOSECOLS({1,2,3},-1,{1,1})', '{3,1,1}'],
      ['CHOOSEROWS({1;2},3)', '#VALUE!'],
      ['EXPAND({1,2},2,3,0)', '{1,2,0;0,0,0}'],
      ['WRAPROWS({1,2,3},2,"-")', '{1,2;3,"-"}'],
      ['WRAPCOLS({1,2,3},2)', '{1,3;2,#N/A}'],
      ['SEQUENCE(2,2,10,-1)', '{10,9;8,7}'],
      ['SEQUENCE(1E+300)', '#VALUE!'],
      ['ROWS(RANDARRAY(3,2,5,6,TRUE))', 3],
      ['ROWS(SORT(A:A))', 1_048_576],
      ['ROWS(DROP(A:A,-9))&ROWS(DROP(A:A,1048570))&ROWS(FILTER(A:A,A:A=""))', '"104856761048570"'],
      ['INDEX(SORTBY(A:A,A:A=""),1048576)&ROWS(UNIQUE(A:A,,TRUE))', '"4"'],
      ['INDEX(HSTACK(A:A,A1:A2),1048576,2)', '#N/A'],
    ],
    sheet,
  ))

test('TRANSPOSE, TOCOL and TOROW use the first sheet of an area over several sheets, and VSTACK returns an error', () => {
  const workbook = new Workbook()
  // Both sheets must be in the same workbook, or One:Two could not span them. Their values differ,
  // so a 3 or 4 in a result would reveal that the second sheet was read.
  const [first, second] = [sheetOf([[1, 2]], workbook), sheetOf([[3, 4]], workbook)]
  first.name = 'One'
  second.name = 'Two'
  const results = ['TRANSPOSE', 'TOCOL', 'TOROW', 'VSTACK'].map(name => valueText(`${name}(One:Two!A1:B1)`, first))
  expect(results).toEqual(['{1;2}', '{1;2}', '{1,2}', '#REF!'])
})

// XOR counts three true values, an odd number, so it gives true. IFNA lets #DIV/0! through because
// it replaces only #N/A. In the last case A1:A3-1 is 0, 1 and 1, so only the first division fails
// and becomes 0, and the sum is 2.
describe('information and logic', () =>
  testFunctions(
    [
      ['ISBLANK(D2)&ISERROR(D4)&ISERR(D4)&ISNA(D4)', '"TRUETRUEFALSETRUE"'],
      ['ISNUMBER({1,"a"})', '{TRUE,FALSE}'],
      ['ISEVEN(-2.9)&ISODD(3)', '"TRUETRUE"'],
      ['ISODD("x")', '#VALUE!'],
      ['ISREF(A1)&ISREF(1)&ISFORMULA(A1)', '"TRUEFALSEFALSE"'],
      ['TYPE({1,2})&TYPE("a")&TYPE(TRUE)&TYPE(1/0)&TYPE(A1)', '"6424161"'],
      ['TYPE(A1:A2)', 64],
      ['SHEET()&SHEETS()', '"11"'],
      ['CELL("address",B3)&CELL("type",B1)&CELL("format",A1)', '"$B$3lG"'],
      ['CELL("width",A1)', 8],
      ['INFO("osversion")', '#N/A'],
      ['INFO("numfile")', 1],
      ['IFERROR(1/0,"x")&IFERROR(2,"x")', '"x2"'],
      ['IFERROR({1,#N/A},0)', '{1,0}'],
      ['IFNA(1/0,"x")', '#DIV/0!'],
      ['XOR(TRUE,TRUE,1)', true],
      ['XOR("a")', '#VALUE!'],
      ['NOT(0)', true],
      ['SUM(IFERROR(1/(A1:A3-1),0))', 2],
    ],
    sheet,
  ))
