/** Idempotency keys: a retry with the same content reuses the failed request's id, and takes effect once. */
export class IdempotencyKeys {
  private pending: { content: string; id: string } | undefined;

  async send<Result>(content: object, call: (request_id: string) => Promise<Result>): Promise<Result> {
    const text = JSON.stringify(content);
    if (this.pending?.content !== text) this.pending = { content: text, id: crypto.randomUUID() };
    const result = await call(this.pending.id);
    this.pending = undefined;
    return result;
  }
}
