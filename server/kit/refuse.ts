/**
 * Stops a task by throwing an error that carries a message, a code and data. refuseAs runs a task
 * and rethrows such a refusal under another code; other errors pass unchanged.
 */
export class Refusal extends Error {
  readonly code: number
  readonly data: unknown

  constructor(message: string, code: number, data: unknown) {
    super(message)
    this.code = code
    this.data = data
  }
}

/** Whatever refuses this gets the code that pages know it by. */
export function refuseAs<Result>(code: number, task: () => Result) {
  try {
    // The result is not awaited, so a promise that rejects later keeps its own code.
    return task()
  } catch (error) {
    throw error instanceof Refusal ? new Refusal(error.message, code, error.data) : error
  }
}

export function refuse(message: string, code = 400, data: unknown = null): never {
  throw new Refusal(message, code, data)
}
