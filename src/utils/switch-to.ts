/** For a call that switches over: what an answer that was lost, or another phone, had done already, the first one takes back. */
export async function switchTo<Answer>(
  wanted: boolean,
  toggle: () => Promise<Answer>,
  read: (answer: Answer) => boolean | undefined,
): Promise<Answer> {
  const answer = await toggle()
  return read(answer) === !wanted ? toggle() : answer
}
