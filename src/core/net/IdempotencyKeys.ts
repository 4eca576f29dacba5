/** Idempotency keys: a retry with the same content reuses the failed request's id, and takes effect once. */
export class IdempotencyKeys {
  private failed: { content: string; id: string } | undefined;

  async send<Answer>(content: object, call: (request_id: string) => Promise<Answer>): Promise<Answer> {
    const text = JSON.stringify(content);
    if (this.failed?.content !== text) this.failed = { content: text, id: crypto.randomUUID() };
    const answer = await call(this.failed.id);
    this.failed = undefined;
    return answer;
  }
}
