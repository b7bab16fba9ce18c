const CLAUSE = /[^，。；：？！]+[，。；：？！]*|[，。；：？！]+/g

/** Where Chinese text may go on in a new line: behind a clause, and between the words of one that is longer than a line. */
export const phrasesOf = (text: string, line: number): string[] =>
  (text.match(CLAUSE) ?? []).flatMap(clause => (clause.length > line ? wordsOf(clause) : clause))

/** Marks and blanks stay with the words beside them. */
function wordsOf(clause: string): string[] {
  const words: string[] = []
  let afterWord = false
  for (const { segment, isWordLike = false } of new Intl.Segmenter('zh', { granularity: 'word' }).segment(clause)) {
    if (afterWord && isWordLike) words.push(segment)
    else words.push((words.pop() ?? '') + segment)
    afterWord = isWordLike
  }
  return words
}
