"""A client that sees every frame: client.py <connection file> <what>

  session   cells, the other requests and the heartbeat, and ends the kernel
  capitals  sends a request whose signature is right, but written in capitals
  end       ends the kernel over the control channel
"""
import hashlib
import hmac
import json
import sys
import time

import zmq

with open(sys.argv[1]) as file:
    connection = json.load(file)
key = connection["key"].encode()
context = zmq.Context()


def connect(type, port):
    socket = context.socket(type)
    socket.linger = 0 if type == zmq.SUB else 1000
    socket.rcvtimeo = 60_000
    if type == zmq.SUB:
        socket.subscribe(b"")
    socket.connect(f"tcp://{connection['ip']}:{connection[port]}")
    return socket


shell = connect(zmq.DEALER, "shell_port")
control = connect(zmq.DEALER, "control_port")
iopub = connect(zmq.SUB, "iopub_port")
stdin = connect(zmq.DEALER, "stdin_port")
heartbeat = connect(zmq.REQ, "hb_port")


def sign(parts):
    return hmac.new(key, b"".join(parts), hashlib.sha256).hexdigest().encode()


def send(socket, msg_type, content={}, signature=sign):
    """Spaces and an order of keys that the kernel wouldn't choose: the signature covers what is sent."""
    header = {"version": "5.3", "msg_type": msg_type, "session": "s1", "username": "ada", "msg_id": str(time.time_ns())}
    parts = [json.dumps(part, indent=1).encode() for part in (header, {}, {}, content)]
    socket.send_multipart([b"<IDS|MSG>", signature(parts), *parts])
    return header


def receive(socket, request):
    """The first frame, the type and the content of the next message, which must belong to the request."""
    frames = socket.recv_multipart()
    delimiter = frames.index(b"<IDS|MSG>")
    parts = frames[delimiter + 2:]
    assert frames[delimiter + 1] == sign(parts), frames
    header, parent, metadata, content = map(json.loads, parts)
    assert list(header) == ["date", "msg_id", "msg_type", "session", "username", "version"], header
    assert (header["session"], header["username"], header["version"]) == ("s1", "ada", "5.3"), header
    assert parent == request and metadata == {}, (parent, metadata)
    assert b" " not in parts[1], parts[1]
    return frames[0].decode(), header["msg_type"], content


def answer(socket, msg_type, content={}):
    first, kind, content = receive(socket, send(socket, msg_type, content))
    assert first == "<IDS|MSG>", first
    return kind, content


def wait_for_kernel():
    """A subscription takes a moment, so ask until something comes."""
    while True:
        request = send(shell, "kernel_info_request")
        _, kind, content = receive(shell, request)
        assert kind == "kernel_info_reply", kind
        if iopub.poll(100):
            break
    while iopub.poll(200):
        iopub.recv_multipart()
    return content


def check(actual, expected):
    assert actual == expected, f"\n  {actual}\nis not\n  {expected}"


def busy(rest):
    return [("status", "status", {"execution_state": "busy"}), *rest, ("status", "status", {"execution_state": "idle"})]


def run(expected, content):
    """Runs a cell; what is published must be this between busy and idle. Gives the reply."""
    request = send(shell, "execute_request", content)
    messages = [receive(iopub, request) for _ in range(len(expected) + 2)]
    for _, _, sent in messages:
        if "image/svg+xml" in sent.get("data", {}):
            sent["data"]["image/svg+xml"] = sent["data"]["image/svg+xml"].strip()[-6:]
    check(messages, busy(expected))
    first, kind, reply = receive(shell, request)
    check((first, kind), ("<IDS|MSG>", "execute_reply"))
    return reply


def published(kind, content):
    return kind, kind, content  # the topic is the type


def ok(count):
    return {"execution_count": count, "payload": [], "status": "ok", "user_expressions": {}}


def failed(text):
    return {"ename": "ZunError", "evalue": text, "traceback": [text]}


def test_session():
    information = wait_for_kernel()
    check(information["language_info"]["name"], "wolfram")
    check(information["banner"], "ZUN Mathematica \u2014 local Mathematica Form via ZUN")

    code = " 1 + 2\n"

    def output(count):
        return [
            published("execute_input", {"code": code, "execution_count": count}),
            published("execute_result", {"data": {"text/plain": "3"}, "execution_count": count, "metadata": {}}),
        ]

    wrong = "mathematica(ast): error node"
    check(run([], {"code": code, "silent": True}), ok(0))
    check(run(output(1), {"code": code, "silent": 1}), ok(1))
    check(run(output(1), {"code": code, "store_history": False}), ok(1))
    check(run(output(2), {"code": code, "store_history": None}), ok(2))
    check(run([published("error", failed(wrong))], {"code": "a => b", "silent": True}),
          {"status": "error", "execution_count": 2, **failed(wrong)})
    empty = {"data": {"text/plain": ""}, "execution_count": 3, "metadata": {}}
    check(run([published("execute_input", {"code": "", "execution_count": 3}), published("execute_result", empty)], []), ok(3))
    code = "Plot[x, {x, 0, 1}]"
    picture = {"data": {"image/svg+xml": "</svg>", "text/plain": code}, "metadata": {}}
    check(run([published("execute_input", {"code": code, "execution_count": 4}), published("display_data", picture)], {"code": code}), ok(4))

    # What has no answer is passed over.
    for socket, kind in (shell, "inspect_request"), (shell, "history_request"), (shell, 7), (control, "execute_request"):
        send(socket, kind, {"code": "1"})
    stdin.send_multipart([b"nobody", b"reads this"])
    for socket in shell, control:
        check(answer(socket, "is_complete_request", {"code": "1 +"}), ("is_complete_reply", {"status": "unknown"}))
        check(answer(socket, "comm_info_request"), ("comm_info_reply", {"comms": {}, "status": "ok"}))
        check(answer(socket, "interrupt_request"), ("interrupt_reply", {"status": "ok"}))
    assert not iopub.poll(100)
    check(answer(control, "kernel_info_request"), ("kernel_info_reply", information))

    # Somebody who asks and goes away.
    stranger = connect(zmq.DEALER, "shell_port")
    send(stranger, "kernel_info_request")
    stranger.close()
    while iopub.poll(500):
        iopub.recv_multipart()

    # The heart beats while a cell runs.
    request = send(shell, "execute_request", {"code": "n = 0; While[n < 10^6, n = n + 1]; n"})
    check(receive(iopub, request), published("status", {"execution_state": "busy"}))
    beat = [b"\x00\xff", b"beat"]
    heartbeat.send_multipart(beat)
    check(heartbeat.recv_multipart(), beat)
    assert not shell.poll(0), "the cell was over too soon to show anything"
    check(receive(shell, request)[2], ok(5))
    check(answer(shell, "shutdown_request"), ("shutdown_reply", {"restart": False, "status": "ok"}))


def test_capitals():
    send(shell, "kernel_info_request", signature=lambda parts: sign(parts).upper())
    assert not shell.poll(500)


def test_end():
    wait_for_kernel()
    check(answer(control, "shutdown_request", {"restart": True}), ("shutdown_reply", {"restart": True, "status": "ok"}))


globals()["test_" + sys.argv[2]]()
context.destroy()
