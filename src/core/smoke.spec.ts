// Sets the body's width and expects the browser to measure it.
describe('the test browser', () => {
  it('lays pages out', () => {
    document.body.style.width = '10px';
    expect(document.body.offsetWidth).toBe(10);
    document.body.removeAttribute('style');
  });
});
