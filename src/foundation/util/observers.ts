export class Observer<Data = unknown> {
  /** To be replaced. Returns true if the older observers shall not get the event. */
  update(_data: Data): unknown {
    return undefined
  }
}

/** Notifies its observers, the newest first, until one of them returns true. */
export class Subject<Data = unknown> {
  observers: Observer<Data>[] = []
  store: Record<string, unknown> = {}

  getQuery() {}

  addObserver(observer: Observer<Data>) {
    this.observers.push(observer)
  }

  deleteObserver(observer: Observer<Data>) {
    const index = this.observers.indexOf(observer)
    if (index >= 0) this.observers.splice(index, 1)
  }

  deleteAllObserver() {
    this.observers = []
  }

  notifyObserver(data: Data) {
    for (const observer of this.observers.toReversed()) {
      if (!this.observers.includes(observer)) continue
      try {
        if (observer.update(data) === true) return
      } catch (error) {
        console.error(error)
      }
    }
  }
}
