"""Asks a kernel for the answers of cells, as a notebook does: client.py <connection file> <cell>...

Prints a line of JSON for each cell: its count, the status of the reply, and the types and texts that came in between.
"""
import json
import sys

from jupyter_client.blocking import BlockingKernelClient

client = BlockingKernelClient()
client.load_connection_file(sys.argv[1])
client.start_channels()
client.wait_for_ready(timeout=60)


def run(code):
    shown = []

    def keep(message):
        content = message["content"]
        text = content.get("evalue") or content.get("data", {}).get("text/plain")
        if text is not None:
            shown.extend([message["msg_type"], text])

    reply = client.execute_interactive(code, output_hook=keep, timeout=60)["content"]
    return [reply["execution_count"], reply["status"], *shown]


for code in sys.argv[2:]:
    print(json.dumps(run(code)), flush=True)
client.shutdown()
client.stop_channels()
