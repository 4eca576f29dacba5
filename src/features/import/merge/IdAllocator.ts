/** Assigns free ids to the rows of a package. */
export class IdAllocator {
  constructor(private last: number) {}

  /**
   * Inserts a row with the preferred id, the one after it, or a new one, and returns that id. `insert` returns
   * whether the id was free.
   */
  place<Id extends number>(preferredId: number | undefined, insert: (id: Id) => boolean): Id {
    if (preferredId !== undefined)
      for (const id of [preferredId, preferredId + 1]) if (insert(id as Id)) return id as Id;
    do this.last += 1;
    while (!insert(this.last as Id));
    return this.last as Id;
  }
}
