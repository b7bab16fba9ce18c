/**
 * Reading and changing take turns: a change waits for what is being read and keeps later reads waiting, so that no answer
 * stands between the two. Once the reader has left, changes wait for nothing.
 */
export function takeTurns(left: Promise<void>) {
  let reading: Promise<unknown> = Promise.resolve()
  let changing: Promise<unknown> = Promise.resolve()

  return {
    read<Result>(run: () => Promise<Result>): Promise<Result> {
      const started = changing.then(run)
      reading = Promise.allSettled([reading, started])
      return started
    },
    change<Result>(run: () => Promise<Result>): Promise<Result> {
      const started = Promise.race([Promise.all([reading, changing]), left]).then(run)
      changing = started.catch(() => {})
      return started
    },
  }
}
