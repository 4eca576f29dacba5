/** Assigns free ids to the rows of a package. */
export class IdAllocator {
  constructor(private last: number) {}

  /** Keeps the row's own id if possible. `insert` returns whether the id was free. */
  place<Id extends number>(wished: number | undefined, insert: (id: Id) => boolean): Id {
    if (wished !== undefined) for (const id of [wished, wished + 1]) if (insert(id as Id)) return id as Id;
    do this.last += 1;
    while (!insert(this.last as Id));
    return this.last as Id;
  }
}
