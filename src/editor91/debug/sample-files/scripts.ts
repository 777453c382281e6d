/** Example scripts for text documents, by their titles. */
export const textScripts: Readonly<Record<string, string>> = {
  Report: `const text = Api.GetDocument()
const add = (words, style) => {
  const paragraph = Api.CreateParagraph()
  paragraph.AddText(words)
  if (style) paragraph.SetStyle(style)
  text.AddItem(paragraph)
  return paragraph
}
const chapter = add('How the harvest went', 'heading 1')
const more = add('It was a good year. More stands in ')
const table = Api.CreateTable(3, 2)
text.AddItem(table)
;['Apples', 'Pears', 'Plums'].forEach((fruit, column) => {
  table.GetCell(0, column).GetContent().GetItem(0).AddText(fruit).GetTextPr().SetBold(true)
  table.GetCell(0, column).SetBackgroundColor(226, 239, 218)
  table.GetCell(1, column).GetContent().GetItem(0).AddText(String(40 + column * 12))
})
table.AddCaption('Baskets of fruit', 'Table')
const caption = text.GetItem(text.GetCount() - 2)
more.AddCaptionCrossRef('Table', 'labelNumber', caption)
more.AddText(', after the chapter ')
more.AddHeadingCrossRef('text', chapter)
text.UpdateTablesOfContents()
text.GetStatistics()`,
  'Look of text': `const text = Api.GetDocument()
text.GetItem(0).SetHighlight('yellow')
text.GetItem(0).GetRange(0, 4).SetColor(200, 30, 30)`,
  'Comments and changes': `const text = Api.GetDocument()
text.GetItem(0).AddComment('Is that so?', 'Ann')
console.log(JSON.stringify(text.GetReviewReport()))
text.GetCommentsReport()`,
  Drawings: `const text = Api.GetDocument()
const sun = Api.CreateShape('sun', 1800000, 1800000, Api.CreateSolidFill(255, 192, 0))
text.GetItem(0).AddItem(sun, 0)
sun.SetWrappingStyle('square')
text.GetItem(0).AddItem(Api.CreateChart({ type: 'columnClustered', names: ['Sold'], categories: ['May', 'June'], values: [[3, 5]] }))`,
  'Tables and lists': `const text = Api.GetDocument()
const table = Api.CreateTable(3, 3)
text.AddItem(table, 0)
const title = table.MergeCells([0, 1, 2].map(column => table.GetCell(0, column)))
title.SetBackgroundColor(221, 235, 247)
title.GetContent().GetItem(0).AddText('Who comes when')
table.AddItem(null, 2)
const list = text.CreateList('1.'), inner = list.GetLevel(1)
inner.SetTemplateType('a)')
for (const [words, level] of [['Before noon', list], ['Ann', inner], ['Ben', inner], ['After noon', list]]) {
  const paragraph = Api.CreateParagraph()
  paragraph.AddText(words)
  paragraph.SetListLevel(level)
  text.AddItem(paragraph)
}`,
  'Whole document': `const text = Api.GetDocument()
text.InsertWatermark('DRAFT', true)
text.SearchAndReplace({ searchString: 'the', replaceString: 'THE' })
text.InsertEquation('x=(-b±√(b^2-4ac))/2a')
text.GetCustomProperties().Add('Reviewed', new Date())
text.GetStatistics()`,
  Forms: `const text = Api.GetDocument(), forms = text.GetForms()
text.ClearAllForms()
forms.forEach(form => form.SetBackgroundColor(255, 242, 204))
forms.length ? forms.map(form => form.GetKey()) : 'There are forms in the sample "Form".'`,
  Markdown: `Api.GetDocument().ToMarkdown()`,
  HTML: `Api.GetDocument().ToHtml(true)`,
}

/** Example scripts for presentations, by their titles. */
export const slideScripts: Readonly<Record<string, string>> = {
  Slides: `const talk = Api.GetPresentation()
const slide = talk.AddSlide()
slide.GetItem(0).GetContent().GetItem(0).AddText('Written by a script')
slide.MoveTo(0)
const star = Api.CreateShape('star5', 1800000, 1800000, Api.CreateSolidFill(Api.CreateSchemeColor('accent2')))
slide.AddItem(star)
slide.AddComment(360000, 360000, 'New')`,
  'Table and text art': `const talk = Api.GetPresentation(), slide = talk.GetItem(0)
const table = Api.CreateTable(3, 2)
slide.AddItem(table)
slide.GetItem(slide.GetCount() - 1).GetTable().GetCell(0, 0).SetShading('clear', 255, 230, 153)
slide.AddItem(Api.CreateTextArt(Api.CreateTextPr().SetFontSize(40), 'Summer', 'textInflate'))`,
  'Theme and groups': `const talk = Api.GetPresentation(), slide = talk.GetItem(0)
const [master] = talk.GetMasters(), theme = master.GetTheme()
Api.CreateTheme('Mine', master, theme.GetColorScheme(), theme.GetFormatScheme(), theme.GetFontScheme())
const shapes = ['accent1', 'accent6'].map((color, i) => {
  const shape = Api.CreateTextArt(null, color, '', Api.CreateSolidFill(Api.CreateSchemeColor(color)), null, 0, 1440000, 720000, i * 1800000, 0)
  slide.AddItem(shape)
  return shape
})
talk.InsertEquation('a/b')
slide.GroupDrawings(shapes)`,
}

/**
 * Example scripts for workbooks, by their titles. Most of them write only to cells that are empty in most sample
 * workbooks.
 */
export const sheetScripts: Readonly<Record<string, string>> = {
  'Harvest and chart': `const sheet = Api.GetActiveSheet()
const cells = sheet.GetRange('H2:J7')
cells.SetValue([
  ['Fruit', 'Baskets', 'Share'],
  ['Apples', 40, '=I3/SUM(I$3:I$7)'],
  ['Pears', 25, '=I4/SUM(I$3:I$7)'],
  ['Plums', 52, '=I5/SUM(I$3:I$7)'],
  ['Figs', 9, '=I6/SUM(I$3:I$7)'],
  ['Grapes', 31, '=I7/SUM(I$3:I$7)'],
])
for (const column of [1, 2, 3]) cells.GetCells(1, column).GetCharacters().GetFont().SetBold(true)
cells.SetBorders('Bottom', 'Medium', Api.CreateColor(112, 173, 71))
const average = sheet.GetRange('I3:I7').GetFormatConditions().AddAboveAverage()
average.GetFont().SetColor(Api.CreateColor(192, 0, 0))
sheet.GetRange('J3:J7').GetFormatConditions().AddDatabar()
sheet.AddChart('H2:I7', false, 'columnClustered', 2, 6, 8, 10, 22).SetLegendPosition('none')
cells.GetValue()`,
  'Find and replace': `const sheet = Api.GetActiveSheet(), all = sheet.GetCells()
const places = []
for (let cell = all.Find('e'); cell && !places.includes(cell.Address) && places.length < 10; cell = all.FindNext(cell)) {
  places.push(cell.Address)
}
all.Replace({ What: 'e', Replacement: 'E', MatchCase: true })
places`,
  'Function for formulas': `/**
 * How many words there are in the cells.
 * @function WORDCOUNT
 * @param {string[]} texts
 * @returns {number}
 */
Api.GetCustomFunctions().Add(texts => texts.join(' ').split(/\\s+/).filter(Boolean).length)
const cell = Api.GetRange('H1')
cell.SetValue('=WORDCOUNT(A1:D20)')
cell.GetValue()`,
  'Links, shapes, conditions': `const sheet = Api.GetActiveSheet()
sheet.SetHyperlink('H9', 'example.com', '', 'More about it', 'Opens in the browser')
const looks = Api.CreateTextPr().SetBold(true).SetFontSize(14).SetColor(127, 96, 0)
sheet.AddShape(looks, 'Look here', 'wedgeRectCallout', Api.CreateSolidFill(255, 242, 204), null, 0, 1800000, 720000, 7, 10)
const rule = sheet.GetRange('A1:F30').GetFormatConditions().AddUniqueValues()
rule.Modify('xlTextString', 'xlContains')
rule.SetText('a')
rule.GetFont().SetBold(true)`,
  'Turn a pivot table': `const table = Api.GetSheets().flatMap(sheet => sheet.GetPivotTables())[0]
if (table) {
  const [first, second] = table.GetPivotFields()
  table.AddFields({ rows: second.GetName(), columns: first.GetName() })
  const [sums] = table.GetDataFields()
  second.AutoSort('xlDescending', sums.GetName())
}
table ? table.GetTableRange().Address : 'There is no pivot table in this workbook.'`,
}
