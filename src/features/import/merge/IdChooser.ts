/** Gives each row out of a package an id that is free in the collection. */
export class IdChooser {
  constructor(private last: number) {}

  /** The row keeps its own id where it can. `insert` answers whether the id was still free. */
  place<Id extends number>(wished: number | undefined, insert: (id: Id) => boolean): Id {
    if (wished !== undefined) for (const id of [wished, wished + 1]) if (insert(id as Id)) return id as Id;
    do this.last += 1;
    while (!insert(this.last as Id));
    return this.last as Id;
  }
}
