/** The same call, whose failure isn't an error of the page where nobody waits for it. */
export const mayGoUnheard =
  <Asked extends unknown[], Answer>(call: (...asked: Asked) => Promise<Answer>) =>
  (...asked: Asked): Promise<Answer> => {
    const answer = call(...asked)
    answer.catch(() => undefined)
    return answer
  }
