/** Scripts to begin with, by what they show. */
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
  Markdown: `Api.GetDocument().ToMarkdown()`,
}

/**
 * Scripts for presentations, keyed by title like the ones for text. Each is kept as a string and
 * declares its own variables, so it does not depend on another having run. In the first, the slide
 * is held in a variable, so the star and the comment still reach it after it has moved to the
 * front. In the second, the table is fetched back as the last item of the slide; this has to
 * happen before the text art is added, which would then be the last one itself.
 */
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
}
