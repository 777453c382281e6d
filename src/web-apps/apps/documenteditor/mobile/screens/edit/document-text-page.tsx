/*
 * Gives the shared text page its list choices, adding multilevel lists to the common bullets and
 * numbers.
 */
import { type ChoicePageRow, choicePages, listPage } from '../../../../common/mobile/view/text/choice-pages'
import { TextPage } from '../../../../common/mobile/view/text/text-pages'

/** Multilevel lists, which number each level in its own way. */
const levels = listPage('textMultilevel', [
  { value: '1.1.', text: 'textNumbersOfLevels' },
  { value: '1)', text: 'textKindsOfLevels' },
  { value: 'Chapter', text: 'textChapters' },
])

/**
 * The whole row set for lists, passed on in this order.
 */
const lists: readonly ChoicePageRow[] = [choicePages.bullets, choicePages.numbers, levels]

export const DocumentTextPage = () => <TextPage lists={lists} />
