/**
 * Names what is sent, for a server whose answer may be lost: what is sent again after a failure has the same name, and
 * counts once.
 */
export class RequestIds {
  private failed: { content: string; id: string } | undefined;

  async send<Answer>(content: object, call: (request_id: string) => Promise<Answer>): Promise<Answer> {
    const text = JSON.stringify(content);
    if (this.failed?.content !== text) this.failed = { content: text, id: crypto.randomUUID() };
    const answer = await call(this.failed.id);
    this.failed = undefined;
    return answer;
  }
}
