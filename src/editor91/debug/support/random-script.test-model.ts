/**
 * Script calls for each kind of object. `it` is the object, `word` and `place` are random, and `any(kind)` returns an
 * object of that kind.
 */
const calls: Readonly<Record<string, readonly string[]>> = {
  paragraph: [
    'it.AddText(word)',
    'it.GetRange(place, place + 3).AddText(word, "before")',
    'it.GetRange(place, place + 3).AddText(word)',
    'it.GetRange(place, place + 3).SetColor(255, 0, 0)',
    'it.GetRange(place, place + 3).SetVertAlign("subscript")',
    'it.GetRange(place, place + 3).AddHyperlink("example.com")',
    'it.AddHyperlink("example.com")',
    'it.InsertParagraph(word, "before")',
    'it.InsertParagraph(any("paragraph").Copy())',
    'it.Remove()',
    'it.SetStyle("heading 1")',
    'it.SetListLevel(list)',
    'it.SetListLevel(place)',
    'it.SetHighlight("red")',
    'it.GetTextPr().SetBold(place % 2 === 0)',
    'it.GetParaPr().SetIndentLeft(place * 100)',
    'it.AddComment(word, "Ann")',
    'it.AddCaption(word, "Figure", false, "Roman", place > 2, place)',
    'it.AddHeadingCrossRef("text", any("paragraph"))',
    'it.AddNumberedCrossRef("paraNum", any("paragraph"))',
    'it.AddFootnoteCrossRef("footnoteNum", any("paragraph"))',
    'it.AddCaptionCrossRef("Figure", "labelNumber", any("paragraph"))',
    'it.AddItem(Api.CreateShape(), place)',
    'it.AddItem(Api.CreateRun(word), place)',
    'it.AddItem(any("run").Copy(), place)',
  ],
  run: [
    'it.AddText(word)',
    'it.AddHyperlink("example.com")',
    'it.GetTextPr().SetItalic(true).SetFontSize(20)',
    'it.Remove()',
  ],
  hyperlink: ['it.Remove()'],
  table: [
    'it.AddItem(null, place)',
    'it.MergeCells([it.GetCell(0, 0), it.GetCell(0, 1)])',
    'it.MergeCells([it.GetCell(0, 0), it.GetCell(1, 0)])',
    'it.SplitCell(it.GetCell(place, 0), 2, 2)',
    'it.SetAlignment("center")',
    'it.AddCaption(word)',
    'it.Remove()',
  ],
  tableRow: ['it.AddItem(null, place)', 'it.Remove()'],
  tableCell: ['it.SetBackgroundColor(255, 200, 0)', 'it.Remove()', 'it.GetContent().AddItem(any("paragraph").Copy())'],
  documentContent: ['it.AddItem(any("paragraph").Copy(), place)', 'it.AddItem(Api.CreateTable(2, 2), place)'],
  document: [
    'it.AddItem(any("paragraph").Copy(), place)',
    'it.AddItem(any("table").Copy(), place)',
    'it.AddItem(Api.CreateTable(2, 2), place)',
    'it.AddItem(any("blockContentControl").Copy(), place)',
    'it.SearchAndReplace({ searchString: "e", replaceString: word })',
    'it.InsertContent([any("paragraph").Copy()], place > 3)',
    'it.InsertWatermark(word, true)',
    'it.InsertEquation("a/b")',
    'it.UpdateTablesOfContents(place > 3)',
    'it.ClearAllForms()',
    'it.GetCustomProperties().Add(word, place)',
    'it.GetHeader(0, "first").GetItem(0).AddText(word)',
    'it.GetTableStyle("Table Grid").GetConditionalStyle("firstRow").GetTextPr().SetBold(true)',
  ],
  blockContentControl: ['it.AddItem(any("paragraph").Copy(), place)', 'it.Remove()', 'it.AddCaption(word)'],
  form: ['it.SetBackgroundColor(255, 200, 0)', 'it.Remove()'],
  complexForm: ['it.Add(word)'],
  shape: [
    'it.SetSize(place * 360000, 720000)',
    'it.SetWrappingStyle(place > 3 ? "tight" : "square")',
    'it.SetWrappingStyle("inline")',
    'it.AddBreak(1, "before")',
    'it.SetFill(Api.CreateSolidFill(1, 2, 3))',
    'it.SetStroke(Api.CreateStroke(36000, Api.CreateSolidFill(1, 2, 3)))',
    'it.SetLock("noMove", true)',
    'it.GetContent().GetItem(0).AddText(word)',
    'text.ReplaceDrawing(it, Api.CreateShape("ellipse"), true)',
    'it.SetPlaceholder(Api.CreatePlaceholder("body"))',
    'it.Remove()',
  ],
  drawing: ['it.GetTable().AddItem(null, place)', 'it.Remove()'],
  group: ['it.Remove()', 'it.SetSize(720000, 720000)'],
  image: ['it.Remove()', 'it.SetSize(720000, 720000)'],
  presentation: [
    'it.AddSlide()',
    'it.AddItem(any("slide").Copy(), place)',
    'it.InsertEquation("a/b")',
    'it.GetMasters()[0].AddItem(Api.CreateShape())',
  ],
  slide: [
    'it.AddItem(Api.CreateShape("ellipse"), place)',
    'it.AddItem(Api.CreateTable(2, 2), place)',
    'it.AddItem(Api.CreateTextArt(null, word, "textArchUp"))',
    'it.AddItem(any("shape").Copy())',
    'it.AddComment(place * 36000, 0, word)',
    'it.GroupDrawings([it.GetItem(0), it.GetItem(it.GetCount() - 1)])',
    'it.MoveTo(place)',
    'it.Remove()',
  ],
}

/**
 * Returns a script with `count` random calls, some of them on removed objects. Each call is written to the console.
 * Calls that find no object are skipped.
 */
export function randomScript(seed: number, count: number): string {
  // The script has its own generator, so a seed gives the same numbers in each run. The state
  // starts at `seed + 1` because a state of 0 would stay 0. Seed 0 starts at 1, the next state is
  // 48271, and `below(6)` returns 48271 % 6 = 1. `meet` walks down from the document and remembers
  // objects by kind; they stay in `met` after their removal. `|| 1` avoids a remainder by 0 for
  // empty lists. `any` can return undefined, and the TypeError that follows is swallowed, while
  // other errors end the script. Each entry of `calls` becomes the body of an arrow function.
  return `{
    let state = ${seed + 1}
    const below = count => (state = (state * 48271) % 2147483647) % count
    const text = Api.GetDocument ? Api.GetDocument() : Api.GetPresentation()
    const list = text.CreateList?.('1.'), met = new Map()
    const meet = () => {
      let object = text
      for (let depth = below(6); depth >= 0 && object; depth--) {
        const kind = object.GetObjectKind()
        if (!met.has(kind)) met.set(kind, [])
        met.get(kind).push(object)
        object = object.GetCount ? object.GetItem(below(Math.min(object.GetCount(), 12) || 1)) : object.GetContent?.() ?? object.GetTable?.()
      }
    }
    const any = kind => {
      for (let i = 0; i < 5; i++) meet()
      const known = met.get(kind) ?? []
      return known[below(known.length || 1)]
    }
    const nothing = new TypeError()
    const calls = {${Object.entries(calls)
      .map(([kind, callsOfKind]) => `${kind}: [${callsOfKind.map(call => `(it, word, place) => ${call}`).join(',\n')}]`)
      .join(',\n')}}
    for (let i = 0; i < ${count}; i++) {
      meet()
      const kinds = [...met.keys()].filter(kind => calls[kind]), kind = kinds[below(kinds.length)]
      const call = calls[kind][below(calls[kind].length)], place = below(6)
      console.log(kind, place, String(call))
      try {
        call(any(kind), 'w' + below(100), place)
      } catch (error) {
        if (!(error instanceof TypeError)) throw error
      }
    }
  }`
}
